/** The signed membership record of a group is missing, wrong or cannot be checked. */
export class GroupStateError extends Error {
  override readonly name = 'GroupStateError';

  constructor(
    message: string,
    readonly code = 'GROUP_STATE_INVALID',
  ) {
    super(message);
  }
}
