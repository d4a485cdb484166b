import { hashKey } from '@tanstack/react-query';
import { createStore } from 'zustand';
import { doOnce } from '@/api/doOnce';
import { isApiError } from '@/api/errors';
import { OwnSaves } from '@/api/ownSaves';
import { queryClient } from '@/api/queryClient';
import { botKeys, botsApi } from '@/bots/botsApi';
import { type GrantRequirement, mergeGrants } from '@/bots/workflow/grants';
import { connectSteps, disconnectStep, WorkflowError } from '@/bots/workflow/graph';
import type { BotDetail } from '@/contract/bots';
import type { WorkflowBranch, WorkflowDefinition } from '@/contract/botWorkflow';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { botErrorText } from '@/messaging/bots/botTexts';
import { isSignedIn, requireSession } from '@/session/session';
import {
  type Draft,
  draftOf,
  type Edits,
  edited,
  type LeftDraft,
  redone,
  textOfDraft,
  undone,
} from './draft';
import { refreshBotCaches } from './refreshBotCaches';

export type EditorTab = 'workflow' | 'runs' | 'records' | 'permissions';
type EditorDialog = 'test' | 'publish' | 'ai' | 'reload';

export interface EditorState extends Pick<Edits, 'past' | 'future'> {
  /** As the server has it; but `draftVersion` is the one that the draft began with. */
  bot: BotDetail;
  draft: Draft;
  /** The text of the draft that the server has. */
  saved: string;
  isDirty: boolean;
  /** How many actions wait for the server. */
  running: number;
  error: string;
  /** In English. */
  notice: string;
  /** Another device has changed the draft: what is here can only be exported, or given up. */
  hasConflict: boolean;
  tab: EditorTab;
  dialog: EditorDialog | null;
  selectedId: string | null;
  isPicking: boolean;
  isDeleted: boolean;
}

/** What has just come from the server, with nothing to undo. */
function freshDraft(bot: BotDetail) {
  const draft = draftOf(bot);
  return {
    bot,
    draft,
    saved: textOfDraft(draft),
    isDirty: false,
    past: [],
    future: [],
    selectedId: null,
    isPicking: false,
    hasConflict: false,
    error: '',
  } satisfies Partial<EditorState>;
}

export const PUBLISHED = text('Your bot is published.');

const draftChanged = text('This draft changed on another device. Reload before saving.');

const isOutdated = (error: unknown) =>
  isApiError(error) && error.serverCode === 'BOT_DRAFT_CHANGED';

/** The server refuses a bot without a name as it does a step that is not whole. */
const explainFailure = (error: unknown, { name }: Draft): string =>
  isApiError(error) && error.status === 400 && name.trim() === ''
    ? translate('Give the bot a name first.')
    : botErrorText(error);

/** The server trims the texts, and may give the fields in another order. */
const contentOf = ({ name, description, ...rest }: Draft): string =>
  hashKey([{ ...rest, name: name.trim(), description: description.trim() }]);

/**
 * What happens to one bot while somebody builds it. The server counts the changes of a draft, and refuses to save
 * over one that the person has not seen.
 */
export function createBotEditor(userId: number, initialBot: BotDetail) {
  const store = createStore<EditorState>()(() => ({
    ...freshDraft(initialBot),
    running: 0,
    notice: '',
    tab: 'workflow',
    dialog: null,
    isDeleted: false,
  }));
  const { getState: get, setState: set } = store;
  const refresh = (bot: BotDetail) => refreshBotCaches(userId, bot);
  const saves = new OwnSaves<Draft, BotDetail>({
    isOutdated,
    isSame: (saved, draft) => contentOf(draftOf(saved)) === contentOf(draft),
  });

  /** For every request: it goes to the server in the name of whoever is signed in by then. */
  async function ask<T>(request: () => Promise<T>): Promise<T> {
    requireSession(userId);
    const answer = await request();
    requireSession(userId);
    return answer;
  }

  function changeDraft(change: Partial<Draft>): void {
    set(({ draft, saved }) => {
      const next = { ...draft, ...change };
      return { draft: next, isDirty: textOfDraft(next) !== saved };
    });
  }

  function moveTo({ definition, past, future }: Edits): void {
    changeDraft({ definition });
    set({ past, future });
  }
  const edits = (): Edits => {
    const { draft, past, future } = get();
    return { definition: draft.definition, past, future };
  };

  /** Every change of the workflow; each can be undone. */
  function change(definition: WorkflowDefinition): void {
    moveTo(edited(edits(), definition));
    set({ notice: '' });
  }

  function connect(from: string, to: string, branch: WorkflowBranch): void {
    const { definition } = get().draft;
    try {
      change(
        to ? connectSteps(definition, from, to, branch) : disconnectStep(definition, from, branch),
      );
    } catch (error) {
      const isLoop = error instanceof WorkflowError && error.code === 'BOT_WORKFLOW_CYCLE';
      set({
        error: isLoop
          ? translate('Connections cannot create a loop.')
          : translate('Choose a valid connection between steps.'),
      });
    }
  }

  /** Whatever waits for the server or for a file. */
  async function run(action: () => Promise<void>): Promise<void> {
    set(({ running }) => ({ running: running + 1, error: '', notice: '' }));
    try {
      await action();
    } catch (error) {
      if (isSignedIn(userId)) {
        set(({ draft }) => ({
          error: explainFailure(error, draft),
          ...(isOutdated(error) && { hasConflict: true }),
        }));
      }
    } finally {
      set(({ running }) => ({ running: running - 1 }));
    }
  }

  function adopt(bot: BotDetail): void {
    saves.forget();
    set(freshDraft(bot));
  }

  /** Takes over what the server says of the bot. A draft that somebody else has changed meanwhile is not seen yet. */
  function keep(bot: BotDetail): void {
    set((state) => ({
      bot: { ...bot, draftVersion: Math.min(bot.draftVersion, state.bot.draftVersion) },
    }));
    refresh(bot);
  }

  async function saveDraft(): Promise<BotDetail> {
    const { bot, draft: sent, isDirty } = get();
    if (!isDirty) return bot;
    const { id } = bot;
    const answer = await saves.send(sent, {
      save: ({ draftVersion: version } = bot) => ask(() => botsApi.save(id, { version, ...sent })),
      read: () => ask(() => botsApi.detail(id)),
    });
    // The server may trim a name; the workflow is what was sent. What was changed meanwhile stays, and is unsaved.
    const confirmed = { ...draftOf(answer), definition: sent.definition };
    const { draft } = get();
    set({ bot: answer, saved: textOfDraft(confirmed), hasConflict: false });
    changeDraft({
      name: draft.name === sent.name ? confirmed.name : draft.name,
      description:
        draft.description === sent.description ? confirmed.description : draft.description,
      appearance: draft.appearance === sent.appearance ? confirmed.appearance : draft.appearance,
    });
    // Only now: whoever opened the editor hands on what the cache has, and would bring it as somebody else's.
    refresh(answer);
    return answer;
  }

  return {
    store,
    userId,
    change,
    changeDraft,
    connect,
    run,
    ask,

    undo: () => moveTo(undone(edits())),
    redo: () => moveTo(redone(edits())),

    select: (selectedId: string | null) => set({ selectedId, isPicking: false }),
    pickStep: (isPicking: boolean) => set({ isPicking, selectedId: null }),
    showTab: (tab: EditorTab) => set({ tab, selectedId: null, isPicking: false }),
    dismiss: () => set({ error: '', notice: '' }),
    // What went wrong before has nothing to do with the dialog that opens; but a draft that cannot be saved has.
    open: (dialog: EditorDialog) =>
      set(({ error, hasConflict }) => ({ dialog, error: hasConflict ? error : '' })),
    /** What went wrong in the dialog can still be read while somebody mends it. */
    close: () => set({ dialog: null }),

    save: () =>
      run(async () => {
        await saveDraft();
        set({ notice: text('Draft saved.') });
      }),

    /** Saves, grants what was agreed to, and publishes. What is done stays when a later part fails. */
    publish: (visibility: BotDetail['visibility'], agreed: readonly GrantRequirement[]) =>
      run(async () => {
        const { id, grants, draftVersion } = await saveDraft();
        if (agreed.length > 0) {
          keep(await ask(() => botsApi.grant(id, mergeGrants(grants, agreed))));
        }
        const { publishedVersion } = get().bot;
        const published = await doOnce(
          requireSession(userId).ended,
          [id, draftVersion, visibility],
          {
            before: async () => publishedVersion,
            work: () => ask(() => botsApi.publish(id, draftVersion, visibility)),
            find: async (known) => {
              const bot = await ask(() => botsApi.detail(id));
              const isPublished =
                bot.publishedVersion !== known && bot.draftVersion === draftVersion;
              return isPublished ? bot : undefined;
            },
          },
        );
        keep(published);
        set({ dialog: null, notice: PUBLISHED });
      }),

    /** Gives up the draft for the one that the server has. */
    reload: () =>
      run(async () => {
        const bot = await ask(() => botsApi.detail(get().bot.id));
        adopt(bot);
        set({ dialog: null });
        refresh(bot);
      }),

    /** Applies a workflow that AI has built. */
    applyBuilt: (definition: WorkflowDefinition) => {
      change(definition);
      set({
        selectedId: null,
        dialog: null,
        tab: 'workflow',
        notice: text('AI draft applied. Review and test before publishing.'),
      });
    },

    /** Brings back what a session left that ended before it could be saved. */
    takeLeft: ({ version, draft: { definition, ...rest } }: LeftDraft) => {
      const { bot } = get();
      const isOld = version !== bot.draftVersion;
      if (contentOf({ definition, ...rest }) === contentOf(draftOf(bot))) return;
      change(definition);
      changeDraft(rest);
      set({
        bot: { ...bot, draftVersion: version },
        notice: text('Your unsaved changes are back.'),
        ...(isOld && { hasConflict: true, error: translate(draftChanged) }),
      });
    },

    /** A record that was read meanwhile. It never replaces what somebody has not saved or has to decide about. */
    offer: (bot: BotDetail) => {
      const { bot: known, isDirty, hasConflict } = get();
      if (bot.draftVersion > known.draftVersion && !isDirty && !hasConflict) adopt(bot);
    },

    /** The bot as it is after a change of its settings. */
    takeUpdate: (bot: BotDetail) => {
      const { bot: known, isDirty } = get();
      if (bot.draftVersion < known.draftVersion) {
        void queryClient.invalidateQueries({ queryKey: botKeys.detail(userId, bot.id) });
        return;
      }
      if (bot.draftVersion > known.draftVersion && !isDirty) {
        adopt(bot);
        refresh(bot);
        return;
      }
      keep(bot);
      if (bot.draftVersion > known.draftVersion) {
        set({ hasConflict: true, error: translate(draftChanged) });
      }
    },

    markDeleted: () => set({ isDeleted: true }),
    /** Whether leaving would lose something. */
    hasUnsaved: () => get().isDirty && !get().isDeleted && isSignedIn(userId),
  };
}

export type BotEditorState = ReturnType<typeof createBotEditor>;
