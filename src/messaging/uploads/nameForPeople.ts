import { withoutDirectionOverrides } from '@/crypto/protocol/envelopes/attachment';

/** The app calls its own photos, recordings and stickers so, also once they are edited. */
const MADE_UP_NAME =
  /^(?:sticker|gif|gift|emoji|customEmoji|voice|audio|video|photo)_\d{12,}(?:-edited)*\./;

/** The name of a file where people see or hear it; null for one that the app has made up. */
export const nameForPeople = (name: string | null | undefined): string | null =>
  !name || MADE_UP_NAME.test(name) ? null : withoutDirectionOverrides(name);
