/*
 * Turns stored bot rows into the shapes that clients receive, without changing the world. The
 * team's detail view is built on the draft, while the profile and the inbox entry are built on the
 * published version. Both ways meet in one summary builder, which takes identity and state from
 * the row and the face from whichever version applies. The detail view takes the caller's role as
 * given; the profile and the inbox entry look for themselves whether the bot may be shown.
 */
import type {
  BotDetail,
  BotInboxEntry,
  BotProfile,
  BotSummary,
} from '../../../src/contract/bots.ts';
import { displayNameOf, personOf } from '../../rows/people.ts';
import type { World } from '../../world.ts';
import {
  type BotAccess,
  type BotFace,
  type BotRow,
  capabilitiesOf,
  mayTalkTo,
  messagesOfTalk,
  type PublishedVersion,
  publishedOf,
  roleOnBot,
  type TalkRow,
  unknownBot,
} from './botRows.ts';
import { approvedHosts } from './workflow/services.ts';

/**
 * A row carries the name, description and appearance of its own draft, so it can be passed as the
 * face too.
 */
function summaryOf(bot: BotRow, face: BotFace): BotSummary {
  return {
    id: bot.id,
    name: face.name,
    handle: bot.handle,
    description: face.description,
    appearance: face.appearance,
    enabled: bot.enabled,
    publishedVersion: bot.publishedVersion,
  };
}

/** For the team: as the draft has it. */
export const draftSummary = (bot: BotRow) => summaryOf(bot, bot);

/** For everybody else: as it was published. */
export const publishedSummary = (bot: BotRow) => summaryOf(bot, publishedOf(bot) ?? bot);

/**
 * Credentials are cut down to id, name and host, and the webhook token to a yes or no, so that
 * nothing else stored with them reaches the client.
 */
export function botDetail(world: World, { bot, role }: BotAccess): BotDetail {
  return {
    ...draftSummary(bot),
    definition: bot.definition,
    draftVersion: bot.draftVersion,
    visibility: bot.visibility,
    role,
    grants: bot.grants,
    approvedHosts: approvedHosts(),
    credentials: bot.credentials.map(({ id, name, host }) => ({ id, name, host })),
    webhookConfigured: bot.webhookToken !== null,
    members: bot.members.map((member) => ({
      id: member.userId,
      name: displayNameOf(world, member.userId),
      username: personOf(world, member.userId).username,
      role: member.role,
    })),
    versions: bot.versions.map(({ version, createdAt }) => ({ version, created_at: createdAt })),
  };
}

function commandsOf({ definition }: PublishedVersion) {
  return definition.nodes
    .filter(({ type, config }) => type === 'trigger' && config.kind === 'command')
    .map(({ title, config }) => ({
      command: String(config.command),
      // Untouched, the title of a trigger says nothing about its command.
      description: title === 'Trigger' ? '' : title,
    }));
}

export function botProfile(bot: BotRow, userId: number): BotProfile {
  const published = publishedOf(bot);
  // Must come before the summary, which would fall back to the draft of a bot that was never
  // published.
  if (published === undefined) throw unknownBot();
  const { handle: _, ...summary } = publishedSummary(bot);
  const role = roleOnBot(bot, userId);
  return {
    ...summary,
    commands: commandsOf(published),
    acceptsMessages: published.definition.nodes.some(
      ({ type, config }) => type === 'trigger' && config.kind === 'message',
    ),
    capabilities: capabilitiesOf(bot, published),
    canEdit: role === 'owner' || role === 'editor',
  };
}

/**
 * Gives a list of one entry or none, so a talk that is no longer allowed vanishes when the lists
 * are joined.
 */
export function inboxEntry(world: World, bot: BotRow, talk: TalkRow): BotInboxEntry[] {
  if (!mayTalkTo(bot, talk.userId)) return [];
  const { publishedVersion: _, ...summary } = publishedSummary(bot);
  const messages = messagesOfTalk(world, talk);
  const last = messages.at(-1);
  // The person's own messages never count. With readUpTo at 4 and bot messages 2, 4 and 6, one is
  // unread.
  const unread = messages.filter(({ id, role }) => role === 'bot' && id > talk.readUpTo);
  return [
    {
      ...summary,
      lastMessage: last === undefined ? null : { role: last.role, text: last.text },
      activityAt: talk.activityAt,
      pinnedAt: talk.pinnedAt,
      archived: talk.archived,
      unreadCount: unread.length,
    },
  ];
}
