import * as v from 'valibot';
import { uuidPattern } from '@/lib/ids';

const LONGEST_PAYLOAD = 4000;

const uuid = v.pipe(v.string(), v.regex(uuidPattern));
const option = v.pipe(
  v.string(),
  v.maxLength(80),
  v.check((value) => value.trim() !== ''),
);

const chatArtifact = v.variant('kind', [
  v.strictObject({ v: v.literal(1), kind: v.literal('chat_board'), boardId: uuid }),
  v.strictObject({
    v: v.literal(1),
    kind: v.literal('chat_poll'),
    pollId: uuid,
    options: v.pipe(v.array(option), v.minLength(2), v.maxLength(8)),
  }),
  v.strictObject({ v: v.literal(1), kind: v.literal('chat_together'), itemId: uuid }),
]);

/** What makes a live card of a text message. Its text stays, for whoever does not know the card. */
export type ChatArtifact = v.InferOutput<typeof chatArtifact>;

/** Null for everything that is not exactly a card: the message is then shown as its text. */
export function parseChatArtifact(payload: string | null | undefined): ChatArtifact | null {
  if (!payload || payload.length > LONGEST_PAYLOAD) return null;
  try {
    const parsed = v.safeParse(chatArtifact, JSON.parse(payload));
    return parsed.success ? parsed.output : null;
  } catch {
    return null;
  }
}
