/** Room for 32 characters and the @ before them. */
export const LONGEST_PUBLIC_USERNAME = 33;

export function typedPublicUsername(typed: string): string {
  return typed.replace(/\s/g, '').slice(0, LONGEST_PUBLIC_USERNAME);
}

export function isPublicUsername(name: string): boolean {
  return /^@?[a-z][a-z0-9_]{2,31}$/i.test(name);
}
