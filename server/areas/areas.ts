/*
 * Gathers the server's HTTP and socket areas into two lists. Each HTTP entry is a function that
 * takes the Api and adds its own routes; the list holds the functions themselves, so nothing is
 * registered until somebody calls them. Importing an area here is not enough: one that is left out
 * of its list registers nothing through it. Dialogs, groups and messages have no single entry but
 * several route functions, each listed by itself.
 */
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
import { addDialogInfoRoutes } from './dialogs/dialogInfo.ts';
import { addDialogRoutes } from './dialogs/dialogRoutes.ts';
import { addFolderRoutes } from './dialogs/folders.ts';
import { addEncryptionArea } from './encryption/encryption.ts';
import { addExploreArea } from './explore/explore.ts';
import { addGroupRoutes } from './groups/groups.ts';
import { addJoiningRoutes } from './groups/joining.ts';
import { addLocalModelArea } from './localModel/localModel.ts';
import { addAttachmentRoutes } from './messages/attachments.ts';
import { addMediaRoutes } from './messages/media.ts';
import { addMessageRoutes } from './messages/messageRoutes.ts';
import { receiptSockets } from './messages/receipts.ts';
import { sendingSockets } from './messages/sending.ts';
import { addSyncRoutes } from './messages/sync.ts';
import { typingSockets } from './messages/typing.ts';
import { addMobilePushArea } from './notifications/mobilePush.ts';
import { addPeopleRoutes } from './people/peopleRoutes.ts';
import { addPollsArea } from './polls/polls.ts';
import { addRemindersArea } from './reminders/reminders.ts';
import { roomSockets } from './rooms/roomSockets.ts';
import { addRoomsArea } from './rooms/rooms.ts';
import { addSearchRoutes } from './search/search.ts';
import { addStoriesArea } from './stories/stories.ts';
import { togetherSockets } from './together/conditions.ts';
import { addTogetherArea } from './together/together.ts';
import { addTrainingArea } from './training/training.ts';
import { addVoiceArea } from './voice/voice.ts';
import { addWallpapersArea } from './wallpapers/wallpapers.ts';

/** Every area of the API adds itself to these two lists. */
export const httpAreas: readonly ((api: Api) => void)[] = [
  addBaseArea,
  addAccountsArea,
  addMobilePushArea,
  addEncryptionArea,
  addDialogRoutes,
  addDialogInfoRoutes,
  addMediaRoutes,
  addMessageRoutes,
  addAttachmentRoutes,
  addGroupRoutes,
  addJoiningRoutes,
  addPeopleRoutes,
  addFolderRoutes,
  addSearchRoutes,
  addSyncRoutes,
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
/**
 * These entries are SocketArea values, where the list above holds functions that take the Api.
 * Calls, rooms and together stand in both lists through separate exports, so adding or dropping
 * such an area means touching both. Readonly guards the lists at compile time only.
 */
export const socketAreas: readonly SocketArea[] = [
  presenceSockets,
  sendingSockets,
  receiptSockets,
  typingSockets,
  togetherSockets,
  callSockets,
  roomSockets,
];
