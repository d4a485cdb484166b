/**
 * Renders nothing and wraps no children, so it holds nothing back.
 */
export function KeyRestoreGate() {
  return null;
}
