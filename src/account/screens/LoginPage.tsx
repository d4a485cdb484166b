/**
 * Throws as soon as it is rendered and shows nothing.
 */
export function LoginPage() {
  throw new Error('not built yet');
}
