/*
 * Fills an empty conversation with the bot's face, its introduction and one large button to begin.
 * startOf picks the command behind that button, startLabel names it, and up to three of the
 * remaining commands are listed below. A bot without commands gets a button that leads to the text
 * field, and one that merely sends updates gets a sentence in its place.
 */
import type { BotCommand, BotProfile } from '@/contract/bots';
import { translate, useLanguage } from '@/i18n/translate';
import { BotAvatar } from '@/messaging/bots/BotAvatar';
import { Badge } from '@/ui/controls/Badge';
import { Button } from '@/ui/controls/Button';
import { SecurityIcon } from '@/ui/icons';
import { CommandList } from './CommandList';

interface BotWelcomeProps {
  handle: string;
  bot: BotProfile;
  /** Whether the bot speaks by itself and takes no messages. */
  onlyUpdates: boolean;
  /**
   * Disables the large button too, even where it would just start the writing.
   */
  isBlocked: boolean;
  onCommand: (text: string) => void;
  openProfile: () => void;
  /** Without commands, the start is a word of one's own. */
  startWriting: () => void;
}

/**
 * Prefers the command named start wherever it stands, and otherwise takes the first. An empty list
 * gives undefined, which both the label and the click handle.
 */
const startOf = (commands: readonly BotCommand[]) =>
  commands.find(({ command }) => command === 'start') ?? commands[0];

/**
 * The cases match those of the click, so the label tells what a press does. A first command help
 * without a description reads "/help".
 */
function startLabel(start: BotCommand | undefined): string {
  if (start === undefined) return translate('Send a message');
  if (start.command === 'start') return translate('Start bot');
  return start.description || `/${start.command}`;
}

/** What a bot says about itself. */
const introductionOf = ({ appearance, description }: BotProfile): string =>
  appearance?.intro || description || translate('A little help, one conversation away.');

/** Stands in an empty conversation: who this is, and how to begin. */
export function BotWelcome(props: BotWelcomeProps) {
  const { handle, bot, onlyUpdates, isBlocked, onCommand, openProfile, startWriting } = props;
  useLanguage();
  const start = startOf(bot.commands);
  // Compares objects and not names, which works because startOf returns an element of this same
  // array. Out of help, start, news, map and stop, the button takes start and the list shows help,
  // news and map.
  const others = bot.commands.filter((command) => command !== start).slice(0, 3);
  return (
    <div className="bot-welcome">
      <button type="button" aria-label={translate('View bot profile')} onClick={openProfile}>
        <BotAvatar bot={bot} size={94} />
      </button>
      <h2 dir="auto">{bot.name}</h2>
      <p className="bot-handle">
        <bdi dir="ltr">@{handle}</bdi>
        <Badge>{translate('Bot')}</Badge>
      </p>
      <p dir="auto" className="bot-introduction">
        {introductionOf(bot)}
      </p>
      {onlyUpdates ? (
        <p className="text-muted">{translate('Updates from this bot appear here.')}</p>
      ) : (
        <Button
          size="lg"
          fullWidth
          disabled={isBlocked}
          onClick={() => (start ? onCommand(`/${start.command}`) : startWriting())}
        >
          <bdi>{startLabel(start)}</bdi>
        </Button>
      )}
      {others.length > 0 && (
        <CommandList commands={others} isBlocked={isBlocked} onCommand={onCommand} />
      )}
      <p className="bot-promise">
        <SecurityIcon size={17} />
        {translate('You review access before the first message.')}
      </p>
    </div>
  );
}
