import { text } from '@/i18n/text';
import { CodedError } from '@/lib/codedError';

/** A fault on this device or in a key that a session is built from. */
export class RatchetError extends CodedError {
  override readonly name: string = 'RatchetError';
}

/** A message that cannot be opened. */
export class RatchetDecryptError extends RatchetError {
  override readonly name = 'RatchetDecryptError';

  constructor(message: string, code = 'RATCHET_DECRYPT_FAILED') {
    super(message, code);
  }
}

export class SessionError extends CodedError {
  override readonly name: string = 'SessionError';
}

/** The peer answers under keys that nobody on this device has accepted yet. */
export class IdentityChangedError extends SessionError {
  override readonly name = 'IdentityChangedError';

  constructor(
    readonly peerUserId: number,
    readonly previousIdentityKey: string,
    readonly newIdentityKey: string,
  ) {
    super(text('This contact’s security keys have changed.'), 'SESSION_IDENTITY_CHANGED');
  }
}

/** The message belongs to keys that the peer has since replaced. */
export class StaleEpochError extends SessionError {
  override readonly name = 'StaleEpochError';

  constructor(readonly peerUserId: number) {
    super(
      text('This message was sent before this contact’s security code changed.'),
      'SESSION_STALE_EPOCH',
    );
  }
}
