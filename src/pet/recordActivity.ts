import { currentSession } from '@/session/session';
import { scheduleZubiSync } from './care/syncZubi';
import type { ZubiGameEvent } from './rules/gameRecord';
import { recordZubiGameEvent } from './rules/gameStorage';

/** For what people do in the rest of the app. */
export function recordZubiActivity(event: ZubiGameEvent, time = Date.now()): void {
  const userId = currentSession()?.userId;
  if (recordZubiGameEvent(userId, event, time).saved) scheduleZubiSync(userId);
}
