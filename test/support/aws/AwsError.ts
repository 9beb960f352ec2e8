/** A refusal as AWS words it. The server writes it in the form that the called service uses. */
export class AwsError extends Error {
  override readonly name = 'AwsError';

  constructor(
    readonly code: string,
    message: string,
    /** `status` is the HTTP status, 400 unless given; everything else goes into the answer's body. */
    readonly details: { status?: number; [member: string]: unknown } = {},
  ) {
    super(message);
  }
}

export function validationError(message: string): AwsError {
  return new AwsError('ValidationException', message);
}
