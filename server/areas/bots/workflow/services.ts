import { Refusal } from '../../../http.ts';

const LONGEST_WAIT = 5000;
const LONGEST_ANSWER = 16_000;

/** The services that bots may read, by the setting OSMIRE_BOT_HOSTS. */
export function approvedHosts(): string[] {
  return (process.env.OSMIRE_BOT_HOSTS ?? '').split(/[\s,]+/).filter(Boolean);
}

/** A redirect could lead past the approved hosts, with the credential. */
export async function readService(url: URL, secret: string | undefined): Promise<string> {
  const headers: Record<string, string> =
    secret === undefined ? {} : { Authorization: `Bearer ${secret}` };
  const response = await fetch(url, {
    headers,
    redirect: 'error',
    signal: AbortSignal.timeout(LONGEST_WAIT),
  });
  if (!response.ok) throw new Refusal(502, `The service answered ${response.status}.`);
  let text = '';
  const decoder = new TextDecoder();
  for await (const chunk of response.body ?? []) {
    text += decoder.decode(chunk, { stream: true });
    if (text.length > LONGEST_ANSWER) {
      throw new Refusal(422, 'The service sent too much text.', 'BOT_OUTPUT_TOO_LARGE');
    }
  }
  return text;
}
