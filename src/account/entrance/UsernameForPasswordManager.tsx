/** Tells a password manager whose new password the form holds. Nobody else sees or reaches it. */
export function UsernameForPasswordManager({ username }: { username: string }) {
  return (
    <input
      type="text"
      name="username"
      autoComplete="username"
      value={username}
      readOnly
      tabIndex={-1}
      aria-hidden="true"
      className="sr-only"
    />
  );
}
