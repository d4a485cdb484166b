/** A file cannot become an expression. The message says why: a text for people, in English. */
export class ImportRefusedError extends Error {
  override name = 'ImportRefusedError';
}
