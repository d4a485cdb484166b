/*
 * Sends the requests of the bot screens to the server and unwraps the field of the answer that the
 * caller needs. Requests that may arrive twice without harm are handed to `repeatIfLost` or
 * `repeatRemoval`; the other changes are sent plainly, so a lost answer reaches the caller as an
 * error although the server may have acted. An AI build takes several requests: `generate` starts
 * it and gets an id, then `resumeBuild` reads its progress until there is a result, a failure or
 * no patience left. `botKeys` names the cached answers, separately for each user.
 */
import { answerField } from '@/api/answerField';
import { askAgain, repeatIfLost, repeatRemoval } from '@/api/askAgain';
import { apiDelete, apiGet, apiPatch, apiPost, apiPut } from '@/api/client';
import { ApiError } from '@/api/errors';
import type {
  BotAppearance,
  BotBuild,
  BotBuildProgress,
  BotBuildResult,
  BotCollectedRecord,
  BotConversationPage,
  BotDetail,
  BotPreviewResult,
  BotProfile,
  BotRole,
  BotRun,
  BotSummary,
  BotWebhookToken,
} from '@/contract/bots';
import type { BotGrants, TriggerKind, WorkflowDefinition } from '@/contract/botWorkflow';
import {
  changeBotPreferences,
  botPathPart as part,
  searchBotDirectory,
  talkPath,
} from '@/messaging/bots/botInboxApi';
import { currentSession } from '@/session/session';

/**
 * With 1500 ms after each read, 600 reads wait at least 900 seconds, a quarter of an hour, before
 * the client gives up.
 */
const BUILD_READS = 600;
const BUILD_READ_EVERY_MS = 1500;

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
/**
 * For answers of the form `{ bot }`: the caller gets the bot itself.
 */
const botOf = (answer: Promise<Record<string, unknown> | undefined>) =>
  answerField<BotDetail>(answer, 'bot');
const pathOf = (botId: string) => `/api/bots/${part(botId)}`;

/** Waits for a workflow that AI builds. The server goes on with it, whoever waits. */
async function resumeBuild(botId: string, buildId: string): Promise<BotBuildResult> {
  const path = `${pathOf(botId)}/builds/${part(buildId)}`;
  // Taken once, before the loop. Were it asked for at each read, a wait begun in one session would
  // go on in the next one. Its end is noticed before the next read, so up to one pause late.
  const session = currentSession();
  for (let read = 0; read < BUILD_READS; read += 1) {
    session?.ended.throwIfAborted();
    const build = await askAgain(() => apiGet<BotBuildProgress>(path));
    // A build that has succeeded but carries no result does not end the wait; it is read again.
    if (build?.status === 'succeeded' && build.result) return build.result;
    // A missing or empty `errorCode` becomes `BOT_AI_PLAN_INVALID`, so the error has a code in
    // either case.
    if (build?.status === 'failed') {
      throw new ApiError(502, { code: build.errorCode || 'BOT_AI_PLAN_INVALID' });
    }
    await wait(BUILD_READ_EVERY_MS);
  }
  // Giving up says nothing about the build itself. The code differs from that of a failure, and
  // `resumeBuild` can be called again with the same id.
  throw new ApiError(503, { code: 'BOT_AI_BUILD_PENDING' });
}

/**
 * What `save` sends as the body of its request: the editable parts of a bot and the version they
 * are based on.
 */
interface BotDraft {
  /** The `draftVersion` that the changes began with. */
  version: number;
  definition: WorkflowDefinition;
  name: string;
  description: string;
  appearance?: BotAppearance;
}

/** Everything that the server does with bots. Its refusals are put into words by `botErrorText`. */
export const botsApi = {
  catalog: (signal?: AbortSignal) =>
    apiGet<{ pythonAvailable: boolean }>('/api/bots/catalog', { signal }),

  list: (signal?: AbortSignal) =>
    answerField<BotSummary[]>(apiGet('/api/bots', { signal }), 'bots'),

  directory: searchBotDirectory,

  // Not repeated: when the answer is lost, the bot may exist already.
  create: async (
    name: string,
    handle: string,
    definition: WorkflowDefinition,
    language: 'en' | 'fa',
  ) => botOf(apiPost('/api/bots', { name, handle, definition, language })),

  detail: async (botId: string, signal?: AbortSignal) => botOf(apiGet(pathOf(botId), { signal })),

  // Not repeated here: a second request would carry the same `version`, which is out of date if
  // the first one did arrive.
  save: async (botId: string, draft: BotDraft) => botOf(apiPatch(pathOf(botId), draft)),

  // Sends the grants as they shall be, not a difference, so a second arrival changes nothing more.
  grant: async (botId: string, grants: BotGrants) =>
    repeatIfLost(() => botOf(apiPut(`${pathOf(botId)}/grants`, grants))),

  /** `version`: the draft that is published. */
  publish: async (botId: string, version: number, visibility: BotDetail['visibility']) =>
    botOf(apiPost(`${pathOf(botId)}/publish`, { version, visibility })),

  /** Copies a published version into the draft. */
  restore: async (botId: string, draftVersion: number, version: number) =>
    botOf(apiPost(`${pathOf(botId)}/restore`, { draftVersion, version })),

  // The wanted state is sent rather than a switch-over; a repeated request cannot turn the bot
  // back.
  enable: async (botId: string, enabled: boolean) =>
    repeatIfLost(() => botOf(apiPut(`${pathOf(botId)}/enabled`, { enabled }))),

  remove: async (botId: string) => repeatRemoval(() => apiDelete(pathOf(botId))),

  preview: async (
    botId: string,
    definition: WorkflowDefinition,
    text: string,
    trigger: Exclude<TriggerKind, 'command'>,
  ) => apiPost<BotPreviewResult>(`${pathOf(botId)}/preview`, { definition, text, trigger }),

  run: async (botId: string, text: string) => {
    // Made outside the repeated function, so that each attempt carries the same `operationId`.
    // Made inside, a repeat would look like a new run.
    const request = { text, operationId: crypto.randomUUID() };
    return repeatIfLost(() => apiPost<unknown>(`${pathOf(botId)}/run`, request));
  },

  runs: async (botId: string, signal?: AbortSignal) =>
    answerField<BotRun[]>(apiGet(`${pathOf(botId)}/runs`, { signal }), 'runs'),

  cancel: async (botId: string, runId: string) =>
    repeatIfLost(() => apiPost<unknown>(`${pathOf(botId)}/runs/${part(runId)}/cancel`, {})),

  // Unlike `cancel`, sent once: a repeat might ask for one more run.
  retry: async (botId: string, runId: string) =>
    apiPost<unknown>(`${pathOf(botId)}/runs/${part(runId)}/retry`, {}),

  records: async (botId: string, signal?: AbortSignal) =>
    answerField<BotCollectedRecord[]>(apiGet(`${pathOf(botId)}/records`, { signal }), 'records'),

  member: async (botId: string, username: string, role: Exclude<BotRole, 'owner'> | 'remove') =>
    repeatIfLost(() => botOf(apiPost(`${pathOf(botId)}/members`, { username, role }))),

  credential: async (botId: string, credential: { name: string; host: string; secret: string }) =>
    botOf(apiPost(`${pathOf(botId)}/credentials`, credential)),

  deleteCredential: async (botId: string, credentialId: string) =>
    repeatRemoval(() => apiDelete(`${pathOf(botId)}/credentials/${part(credentialId)}`)),

  /** A new token; the old one is void. */
  webhook: async (botId: string) => apiPost<BotWebhookToken>(`${pathOf(botId)}/webhook`, {}),

  builds: async (botId: string, signal?: AbortSignal) =>
    answerField<BotBuild[]>(apiGet(`${pathOf(botId)}/builds`, { signal }), 'builds'),

  /** Lets AI build a workflow. To be called with consent to AI alone. */
  generate: async (botId: string, prompt: string, definition: WorkflowDefinition) => {
    const request = { prompt, definition, consent: true };
    const buildId = answerField<string>(apiPost(`${pathOf(botId)}/generate`, request), 'buildId');
    // The caller does not learn the build id. After an interrupted wait, `builds` lists the builds
    // of the bot, and `resumeBuild` takes an id from there.
    return resumeBuild(botId, await buildId);
  },

  resumeBuild,

  profile: async (handle: string, signal?: AbortSignal) =>
    answerField<BotProfile>(apiGet(talkPath(handle), { signal }), 'bot'),

  messages: async (
    handle: string,
    { before, limit }: { before?: string; limit?: number } = {},
    signal?: AbortSignal,
  ) => {
    const query = new URLSearchParams();
    // Compared with `undefined`, so a `limit` of 0 is sent too. `before` 'm5' and `limit` 20 give
    // `?before=m5&limit=20`.
    if (before !== undefined) query.set('before', before);
    if (limit !== undefined) query.set('limit', String(limit));
    const page = await apiGet<BotConversationPage>(`${talkPath(handle)}/messages?${query}`, {
      signal,
    });
    return page as BotConversationPage;
  },

  openConversation: async (handle: string) =>
    repeatIfLost(() => apiPost(`${talkPath(handle)}/open`, {})),

  markRead: async (handle: string, messageId: string) =>
    apiPost<unknown>(`${talkPath(handle)}/read`, { messageId }),

  preferences: changeBotPreferences,

  /** The same `operationId` again is the same message. */
  send: async (
    handle: string,
    message: { text: string; consentVersion: number; operationId: string },
  ) => apiPost<unknown>(`${talkPath(handle)}/messages`, message),

  clear: async (handle: string) => repeatIfLost(() => apiDelete(`${talkPath(handle)}/messages`)),
};

/** The keys of the query cache; the one of the inbox is among those that modules share. */
export const botKeys = {
  // The user id stands second in each key, so that accounts on one device do not share cached
  // answers.
  list: (userId: number) => ['bots', userId],
  detail: (userId: number, botId: string) => ['bot', userId, botId],
  // Without a query this is the beginning of the keys of all searches, and the query cache matches
  // by beginnings: `['bot-directory', 7]` also covers `['bot-directory', 7, 'shop']`. `profile`
  // works the same way.
  directory: (userId: number, query?: string) =>
    query === undefined ? ['bot-directory', userId] : ['bot-directory', userId, query],
  profile: (userId: number, handle?: string) =>
    handle === undefined ? ['bot-profile', userId] : ['bot-profile', userId, handle],
  conversation: (userId: number, handle: string) => ['bot-conversation', userId, handle],
  catalog: (userId: number) => ['bot-catalog', userId],
  builds: (userId: number, botId: string) => ['bot-builds', userId, botId],
  runs: (userId: number, botId: string) => ['bot-runs', userId, botId],
  records: (userId: number, botId: string) => ['bot-records', userId, botId],
};
