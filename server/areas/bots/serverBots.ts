/*
 * Fills an empty world with the server's own public bots, one for each template and language, and
 * shares their boards with the people who talk to them. A workflow that adds cards is first given
 * a board, whose ids are written into its steps; the grants are worked out from that finished
 * definition. Later the published grants tell which boards to show to a person or hide again.
 */
import { randomUUID } from 'node:crypto';
import { mergeGrants, noGrants, requiredBotGrants } from '../../../src/bots/workflow/grants.ts';
import { botTemplates } from '../../../src/bots/workflow/templates.ts';
import { type BotAppearance, botColors } from '../../../src/contract/bots.ts';
import type { WorkflowDefinition } from '../../../src/contract/botWorkflow.ts';
import persianTexts from '../../../src/i18n/fa/bots.ts';
import type { World } from '../../world.ts';
import { boardsTable, createBoard, saveBoard } from '../boards/store.ts';
import { templateLists } from '../boards/templates.ts';
import { type BotRow, botsTable, ownerOf, publishedOf, SERVER_ID, saveBot } from './botRows.ts';

/**
 * Keyed by template id. A template that is not listed here falls under "general".
 */
const categories: Record<string, BotAppearance['category']> = {
  lead: 'support',
  faq: 'support',
  research: 'education',
  search: 'education',
  schedule: 'productivity',
  board: 'community',
  webhook: 'productivity',
  memory: 'personal',
};

const intros = {
  en: 'Everybody who talks to this bot can read its board, with what you send.',
  fa: 'هر کس با این ربات گفتگو کند، بردِ آن و آنچه می‌فرستید را می‌خواند.',
};

/** A workflow that adds cards gets a board of the server's own. */
function withBoard(
  world: World,
  flow: WorkflowDefinition,
  language: 'en' | 'fa',
  title: string,
): WorkflowDefinition {
  // Hands back the very same object, and the caller compares by identity to see whether a board
  // was made. A copy here would put the notice about the board on every bot.
  if (!flow.nodes.some(({ type }) => type === 'board')) return flow;
  const lists = templateLists.simple[language].map((name) => ({
    id: randomUUID(),
    title: name,
    archived: false,
  }));
  const board = createBoard(world, SERVER_ID, {
    title,
    description: intros[language],
    color: 'teal',
    archived: false,
    lists,
    cards: [],
  });
  // Cards go to the first list of the board.
  const place = { boardId: board.id, listId: lists[0]?.id };
  // Steps are copied, not changed, so the template stays free of the ids of this world.
  const nodes = flow.nodes.map((node) =>
    node.type === 'board' ? { ...node, config: { ...node.config, ...place } } : node,
  );
  return { ...flow, nodes };
}

function addTemplateBots(world: World, language: 'en' | 'fa'): void {
  const translations: Record<string, string> = language === 'fa' ? persianTexts : {};
  // For English the table is empty and each text stands for itself; a text without a translation
  // stays English too.
  const translated = (english: string) => translations[english] ?? english;
  for (const [place, template] of botTemplates(language === 'fa').entries()) {
    const name = translated(template.name);
    // Has to come before the grants, which can name the board only once its id is in the
    // definition.
    const definition = withBoard(world, template.flow, language, name);
    const grants = mergeGrants(noGrants, requiredBotGrants(definition, noGrants));
    const face = {
      name,
      description: translated(template.description),
      appearance: {
        avatar: null,
        color: botColors[place % botColors.length] ?? 'blue',
        intro: definition === template.flow ? '' : intros[language],
        category: categories[template.id] ?? 'general',
      },
    };
    saveBot(world, {
      ...face,
      id: randomUUID(),
      handle: `${template.id}_${language === 'fa' ? 'bot_fa' : 'bot'}`,
      members: [],
      definition,
      draftVersion: 1,
      publishedVersion: 1,
      versions: [{ ...face, version: 1, createdAt: world.isoNow(), definition, grants }],
      visibility: 'public',
      enabled: true,
      grants,
      credentials: [],
      webhookToken: null,
    });
  }
}

/** Every template can be tried at once, in both languages. */
export function addServerBots(world: World): void {
  // Runs before each request to the bots area. One bot of any kind is enough to stop it, so server
  // bots are not added twice.
  if (world.table(botsTable).size > 0) return;
  addTemplateBots(world, 'en');
  addTemplateBots(world, 'fa');
}

/**
 * For a bot with another owner the list is empty, so talking to it never changes who may read that
 * person's boards. Boards that no longer exist are dropped.
 */
function serverBoardsOf(world: World, bot: BotRow) {
  if (ownerOf(bot) !== SERVER_ID) return [];
  const ids = publishedOf(bot)?.grants.boards ?? [];
  return ids.flatMap((id) => world.table(boardsTable).get(id) ?? []);
}

export function showServerBoards(world: World, bot: BotRow, userId: number): void {
  for (const board of serverBoardsOf(world, bot)) {
    // Without this, opening the talk again would list the person twice.
    if (board.members.some((member) => member.userId === userId)) continue;
    saveBoard(world, { ...board, members: [...board.members, { userId, role: 'viewer' }] });
  }
}

/**
 * Undoes the sharing. For somebody who is not a member, the list keeps its content.
 */
export function hideServerBoards(world: World, bot: BotRow, userId: number): void {
  for (const board of serverBoardsOf(world, bot)) {
    const members = board.members.filter((member) => member.userId !== userId);
    saveBoard(world, { ...board, members });
  }
}
