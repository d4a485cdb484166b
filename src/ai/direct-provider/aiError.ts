/** A failure that people can do something about: `hint` says what. */
export class AiError extends Error {
  override readonly name = 'AiError';

  constructor(
    message: string,
    readonly hint?: string,
  ) {
    super(message);
  }
}
