/** Ids of accounts, conversations and messages are whole numbers from 1 to 2^53 − 1. */
export function isPositiveId(value: unknown): value is number {
  return typeof value === 'number' && Number.isSafeInteger(value) && value > 0;
}

/** Ids of boards, polls and operations, whatever version the server makes. */
export const uuidPattern = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;
