import { apiPost } from '@/api/client';
import type { HeardVoice } from '../../server/areas/voice/voice';
import type { StreamScript } from '../../server/eventStream';

const eventLine = (event: object) => `data: ${JSON.stringify(event)}\n`;

/** The next answer stream of the server is exactly this, whatever it is asked. */
export const scriptNextAnswer = (script: StreamScript) =>
  apiPost('/api/_control/answer-stream', script);

interface NextAnswer {
  /** Milliseconds before each piece. */
  pause?: number;
  /** The connection ends before the answer does. */
  breaksOff?: boolean;
}

/** The next answer stream brings these pieces, whatever it is asked. */
export function setNextAnswer(pieces: readonly string[], answer: NextAnswer = {}) {
  const { pause = 0, breaksOff = false } = answer;
  const events = [...pieces.map((token) => ({ token })), ...(breaksOff ? [] : [{ done: true }])];
  return scriptNextAnswer({ chunks: events.map(eventLine), pause });
}

/** What the server hears in voice messages from now on; until then it says that it cannot listen. */
export const letServerHear = (heard: HeardVoice) => apiPost('/api/_control/heard', heard);
