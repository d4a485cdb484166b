import type { Api } from '../http.ts';
import type { SocketArea } from '../sockets.ts';
import { addAccountsArea } from './accounts/accounts.ts';
import { presenceSockets } from './accounts/preferences.ts';
import { addAdminArea } from './admin/admin.ts';
import { addAiArea } from './ai/ai.ts';
import { addBaseArea } from './base.ts';
import { addBoardsArea } from './boards/boards.ts';
import { addBotsArea } from './bots/bots.ts';
import { addCallsArea, callSockets } from './calls/calls.ts';
import { addEncryptionArea } from './encryption/encryption.ts';
import { addExploreArea } from './explore/explore.ts';
import { addLocalModelArea } from './localModel/localModel.ts';
import { addMessagingArea, messagingSockets } from './messaging/messaging.ts';
import { addPollsArea } from './polls/polls.ts';
import { addRemindersArea } from './reminders/reminders.ts';
import { roomSockets } from './rooms/roomSockets.ts';
import { addRoomsArea } from './rooms/rooms.ts';
import { addStoriesArea } from './stories/stories.ts';
import { togetherSockets } from './together/conditions.ts';
import { addTogetherArea } from './together/together.ts';
import { addTrainingArea } from './training/training.ts';
import { addVoiceArea } from './voice/voice.ts';
import { addWallpapersArea } from './wallpapers.ts';

/** Every area of the API adds itself to these two lists. */
export const httpAreas: readonly ((api: Api) => void)[] = [
  addBaseArea,
  addAccountsArea,
  addEncryptionArea,
  addMessagingArea,
  addRemindersArea,
  addBoardsArea,
  addAiArea,
  addPollsArea,
  addTogetherArea,
  addStoriesArea,
  addExploreArea,
  addAdminArea,
  addTrainingArea,
  addLocalModelArea,
  addBotsArea,
  addVoiceArea,
  addWallpapersArea,
  addCallsArea,
  addRoomsArea,
];
export const socketAreas: readonly SocketArea[] = [
  presenceSockets,
  ...messagingSockets,
  togetherSockets,
  callSockets,
  roomSockets,
];
