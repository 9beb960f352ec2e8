/** Where crashes of the page are reported to: nowhere, since the program has no address to report to. */
export const crashReporter = {
  captureException(_exception: Error): void {},
};
