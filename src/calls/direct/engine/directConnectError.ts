/*
 * Turns a short failure code into an error that carries both the code, for programs, and a
 * sentence to show people. The codes are the keys of one table, so a code without a message does
 * not compile.
 */
import { text } from '@/i18n/text';
import { CodedError } from '@/lib/codedError';

const messages = {
  INVALID_DESCRIPTION: text('Invalid Direct Connect description'),
  INVALID_CODE: text('Invalid Direct Connect code'),
  INVALID_MESH_INVITE: text('Invalid mesh invite'),
  NO_ADDRESS: text('No local network address found. Connect to Wi-Fi or a hotspot and try again.'),
  GATHERING_TIMED_OUT: text('Local address gathering timed out. Check Wi-Fi and retry.'),
  BUSY: text('Wait for the current invite to finish.'),
  CANCELLED: text('Connection cancelled'),
  OWN_INVITE: text('You cannot join your own invite.'),
  OTHER_CLUSTER: text('This invite belongs to another cluster. Disconnect first.'),
  USED_INVITE: text('This invite was already used on this device.'),
  TOO_MANY_LINKS: text('Maximum of 16 neighbor connections reached.'),
  UNSUPPORTED: text('Direct Connect needs HTTPS or localhost and a browser with WebRTC.'),
  UNEXPECTED_REPLY: text('Reply does not match a pending invite.'),
  USED_REPLY: text('This reply has already been applied.'),
} as const;

/**
 * Follows the table by itself: a new key there is at once a valid code, and removing one breaks
 * the build wherever it is still thrown.
 */
export type DirectConnectErrorCode = keyof typeof messages;

/** Its message is for people, and stands in the table of translations. */
export class DirectConnectError extends CodedError<DirectConnectErrorCode> {
  override readonly name = 'DirectConnectError';

  /**
   * `options` can carry a `cause`, as in checkOffer, which keeps the browser's own error behind
   * INVALID_CODE.
   */
  constructor(code: DirectConnectErrorCode, options?: ErrorOptions) {
    super(messages[code], code, options);
  }
}
