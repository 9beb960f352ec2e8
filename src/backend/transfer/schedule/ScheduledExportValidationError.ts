/** Its message is for the user as it stands. */
export class ScheduledExportValidationError extends Error {
  override readonly name = 'ScheduledExportValidationError';
}
