import { text } from '@/i18n/text';

/** What is wrong with an address, or null. Only a code can tell whether it is anybody's. */
export function emailProblem(email: string): string | null {
  return /^[^\s@,;<>"]+@[^\s@,;<>".]+\.[^\s@,;<>"]{2,}$/.test(email)
    ? null
    : text('Please enter a complete email address, like name@example.com.');
}

export function usernameProblem(username: string): string | null {
  if (username.length < 3 || username.length > 30) {
    return text('Your username must be 3–30 characters.');
  }
  return /^\w+$/.test(username)
    ? null
    : text('Usernames can use letters, numbers and underscores only.');
}
