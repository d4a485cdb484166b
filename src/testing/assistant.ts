import { apiPost } from '@/api/client';
import type { HeardVoice } from '../../server/areas/voice/voice';
import type { StreamScript } from '../../server/eventStream';

/** The next answer stream of the server is exactly this, whatever it is asked. */
export const scriptNextAnswer = (script: StreamScript) =>
  apiPost('/api/_control/answer-stream', script);

/** What the server hears in voice messages from now on; until then it says that it cannot listen. */
export const letServerHear = (heard: HeardVoice) => apiPost('/api/_control/heard', heard);
