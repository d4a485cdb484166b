/*
 * Draws one bot as a card that is a link as a whole. Where it leads and what its last line
 * promises come from the parent, so the same card serves one's own bots and those of others.
 */
import { Link } from 'react-router';
import type { BotSummary } from '@/contract/bots';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { BotAvatar } from '@/messaging/bots/BotAvatar';
import { Badge } from '@/ui/controls/Badge';
import { ForwardArrowIcon } from '@/ui/icons';

/**
 * The order of the checks matters: without a published version a bot is a draft, whatever
 * `enabled` says. Version 3 with `enabled` false gives "Paused".
 */
function StateBadge({ bot }: { bot: BotSummary }) {
  if (!bot.publishedVersion) return <Badge>{translate('Draft')}</Badge>;
  if (bot.enabled) return <Badge tone="success">{translate('Live')}</Badge>;
  return <Badge tone="warning">{translate('Paused')}</Badge>;
}

interface BotCardProps {
  bot: BotSummary;
  to: string;
  /** What a press does, translated. */
  action: string;
}

export function BotCard({ bot, to, action }: BotCardProps) {
  useLanguage();
  const { name, handle, description, publishedVersion } = bot;
  return (
    <Link to={to} className="bots-card">
      <span className="bots-card-top">
        <BotAvatar bot={bot} size={48} badge={false} />
        <StateBadge bot={bot} />
      </span>
      <b dir="auto">{name}</b>
      <small>
        <bdi>{`@${handle}`}</bdi>
      </small>
      <p dir="auto">{description || translate('Ready to make things a little easier.')}</p>
      <span className="bots-card-end">
        {publishedVersion
          ? translate('Version {0}', [formatNumber(publishedVersion)])
          : translate('Ready to build')}
        <em>
          {action}
          <ForwardArrowIcon size={15} />
        </em>
      </span>
    </Link>
  );
}
