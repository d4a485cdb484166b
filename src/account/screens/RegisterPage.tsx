/**
 * Throws as soon as it is rendered, so no form appears.
 */
export function RegisterPage() {
  throw new Error('not built yet');
}
