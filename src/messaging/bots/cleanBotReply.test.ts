/*
 * Checks what is left of a reply after cleaning, and that cleaning stays quick for long replies
 * made to slow a pattern down.
 */
import { expect, test } from 'vitest';
import { quickest } from '@/testing/quickest';
import { cleanBotReply } from './cleanBotReply';

/**
 * The backslash carries the curl command on to the next line, so the address has to go with it.
 */
const shell = 'Do this:\n```bash\nls\n```\n$ curl -s \\\n  https://a.example\nnpm install x\nDone.';

// The request decides about commands by whole words: "encode" and "codes" do not ask for code,
// "CURL" does in any case of letters.
test.each([
  ['a thought', '<think>Hm.</think>\nYes.', '', 'Yes.'],
  ['a thought with attributes', '<THINK a="b">Hm.</think >Yes.', '', 'Yes.'],
  ['a thought that never ends', 'Yes.<analysis>Hm. Yes.', '', 'Yes.'],
  ['a thought between two tools', 'A<tool_call>x</tool_result></tool_call>B', '', 'AB'],
  ['nothing but thoughts', ' <think>Hm.</think> ', '', ''],
  ['a reply in a fence', '```markdown \n# Yes\n```', '', '# Yes'],
  ['a fence within the fence', '```md\n```js\n1\n```\n```', '', '```md\n```js\n1\n```\n```'],
  ['a fence around a thought', '<think>Hm</think>```text\nYes\n```', '', 'Yes'],
  ['commands', shell, 'How do I encode this? codes', 'Do this:\n\nDone.'],
  ['commands that were asked for', shell, 'Show me the CURL line', shell],
  ['commands that were asked for in Persian', shell, 'کدش را بده', shell],
  ['a word that begins like a command', 'curling is a sport', '', 'curling is a sport'],
  ['python that is no command', 'python is a snake\npython3 -c 1', '', 'python is a snake'],
  ['lines about tools', 'One\n  Tool call : search\nTwo', 'code', 'One\nTwo'],
])('of %s only the answer stays', (_, reply, request, shown) => {
  expect(cleanBotReply(reply, request)).toBe(shown);
});

test.each([
  ['line breaks', '\n'],
  ['carriage returns', '\r'],
  ['opened tags', '<think '],
  ['fences', '```md\n'],
  ['half closed tags', '<think></think '],
  ['prompts', '$ '],
])('a long reply of nothing but %s holds nobody up', (_, part) => {
  // The letters at both ends keep trimming from shortening the reply. A search that starts over at
  // each of 60,000 characters would take up to 60,000², or 3.6 billion, steps.
  const reply = `a${part.repeat(60_000 / part.length)}b`;
  expect(quickest(() => cleanBotReply(reply))).toBeLessThan(500);
});
