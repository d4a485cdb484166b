/*
 * Turns errors met while opening or saving keys into sentences a person can act on. A full device
 * is named first, then a browser that refuses storage, then the general case, so the most specific
 * advice wins.
 */
import { isApiError } from '@/api/errors';
import { DecryptError } from '@/crypto/protocol/envelopes/staticEnvelope';
import { text } from '@/i18n/text';
import { CodedError } from '@/lib/codedError';
import { isStorageFull, isStorageRefused } from '@/storage/storageFailure';

/** `otherwise` is said where it is not the room that is missing. */
export function describeFullStorage(error: unknown, otherwise: string): string {
  return isStorageFull(error)
    ? text('This device has no room left for your keys. Free some space, then retry.')
    : otherwise;
}

export function describeStorageFailure(error: unknown): string {
  const otherwise = isStorageRefused(error)
    ? text(
        'This browser keeps nothing for Osmire. Leave private browsing, or allow site data in its settings, then retry.',
      )
    : text(
        'Osmire could not open protected storage on this device. No message was decrypted; close other Osmire tabs and retry.',
      );
  return describeFullStorage(error, otherwise);
}

/** What browsers say of their storage is in English, and for programmers. */
export function inPlainWords(error: unknown): unknown {
  // These errors go back as the same object, so callers can still test their class. The exception
  // is one that means full storage: it is reworded like the rest, with the original kept as the
  // cause.
  const isPlain = isApiError(error) || error instanceof CodedError || error instanceof DecryptError;
  if (isPlain && !isStorageFull(error)) return error;
  return new Error(describeStorageFailure(error), { cause: error });
}
