/**
 * Takes no props and renders nothing wherever it is mounted.
 */
export function FinishEncryptionSetupPrompt() {
  return null;
}
