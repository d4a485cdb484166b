/** The consent text that people accept today; the server keeps it with the account. */
export const AI_CONSENT_VERSION = '2026-10-01';
