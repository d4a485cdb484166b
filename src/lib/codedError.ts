/** An error that the program tells apart by its code: its message is for people, and may be translated. */
export class CodedError<Code extends string = string> extends Error {
  constructor(
    message: string,
    readonly code: Code,
    options?: ErrorOptions,
  ) {
    super(message, options);
  }
}
