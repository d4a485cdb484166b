/*
 * Importing this module is enough to hand recordZubiGameEvent to the message counter.
 */
import { setZubiMessageRecorder } from '@/messaging/outbox/zubiCounter';
import { recordZubiGameEvent } from './rules/gameStorage';

setZubiMessageRecorder(recordZubiGameEvent);
