/*
 * Turns the capabilities of a bot into a list of plain sentences, so that a person can read what
 * they agree to. The first sentence stands for every bot; the others appear when their flag is set
 * or their list has an entry. Nothing is fetched or kept here: the rows follow the profile handed
 * in.
 */
import type { ReactNode } from 'react';
import type { BotProfile } from '@/contract/bots';
import { translate, useLanguage } from '@/i18n/translate';
import {
  AiIcon,
  BoardsIcon,
  ChatIcon,
  CodeIcon,
  DatabaseIcon,
  GlobeIcon,
  type IconComponent,
  LinkIcon,
} from '@/ui/icons';

/**
 * Children are a ReactNode and not a string, because the row of hosts puts left-to-right names in
 * a bdi after its sentence.
 */
function Capability({ Icon, children }: { Icon: IconComponent; children: ReactNode }) {
  return (
    <li>
      <Icon size={20} />
      <span>{children}</span>
    </li>
  );
}

/** What the published version of a bot may do. */
export function BotCapabilityList({ bot }: { bot: Pick<BotProfile, 'capabilities'> }) {
  useLanguage();
  // Flags are tested for truth, but boards and hosts for length, since an empty array is truthy.
  // With web, records and one host, four rows are drawn, the first one included.
  const { web, ai, python, records, boards, hosts } = bot.capabilities;
  return (
    <ul className="bot-capabilities">
      <Capability Icon={ChatIcon}>
        {translate('Read messages you send to this bot and remember values for your conversation.')}
      </Capability>
      {web && (
        <Capability Icon={GlobeIcon}>
          {translate('Search the internet with your query and read public web pages.')}
        </Capability>
      )}
      {ai && (
        <Capability Icon={AiIcon}>
          {translate('Send configured prompts to Osmire’s AI provider.')}
        </Capability>
      )}
      {python && (
        <Capability Icon={CodeIcon}>
          {translate(
            'Process selected input with isolated Python. No network or host file access.',
          )}
        </Capability>
      )}
      {records && (
        <Capability Icon={DatabaseIcon}>
          {translate('Save collected fields as records visible to the bot owner and team.')}
        </Capability>
      )}
      {boards.length > 0 && (
        <Capability Icon={BoardsIcon}>
          {translate('Add cards to the owner’s allowed boards.')}
        </Capability>
      )}
      {hosts.length > 0 && (
        <Capability Icon={LinkIcon}>
          {translate('Read these approved services')}: <bdi dir="ltr">{hosts.join(', ')}</bdi>
        </Capability>
      )}
    </ul>
  );
}
