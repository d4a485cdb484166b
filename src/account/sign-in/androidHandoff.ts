/** The Android app opens the sign-in page with a challenge to have its person signed in by Google. */
export function readHandoffChallenge(query: URLSearchParams): string | null {
  const challenge = query.get('android_google') ?? '';
  return /^[A-Za-z0-9_-]{43,128}$/.test(challenge) ? challenge : null;
}
