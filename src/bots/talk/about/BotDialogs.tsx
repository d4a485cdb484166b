/*
 * Draws the dialogs around a conversation with a bot and reports what is pressed in them. Which
 * one shows is held by the parent in a single value, panel: a dialog is open when panel carries
 * its name, so two can't be open together, and closing hands null back through open. Buttons in
 * the profile use the same function, to return to the talk or go on to the review. Agreeing,
 * clearing and running a command are callbacks, so their outcome is the parent's business.
 */
import './botDialogs.css';
import { useNavigate } from 'react-router';
import { botTheme } from '@/bots/talk/botTheme';
import type { BotProfile } from '@/contract/bots';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { BotAvatar } from '@/messaging/bots/BotAvatar';
import { botCategoryLabel } from '@/messaging/bots/botTexts';
import { useCopyText } from '@/tools/markdown/useCopyText';
import { Badge } from '@/ui/controls/Badge';
import { Button } from '@/ui/controls/Button';
import { ChatIcon, CheckIcon, CopyIcon, EditIcon, SecurityIcon, ShareIcon } from '@/ui/icons';
import type { DialogProps } from '@/ui/overlays/Dialog';
import { Modal } from '@/ui/overlays/Modal';
import { BotCapabilityList } from './BotCapabilityList';
import { CommandList } from './CommandList';
import { shareBot } from './shareBot';

/**
 * A new name needs its own BotSheet in BotDialogs, or opening it shows nothing.
 */
export type BotPanel = 'commands' | 'profile' | 'review' | 'clear';

interface BotDialogsProps {
  /**
   * Without its @, which is put in front where the name is shown or copied.
   */
  handle: string;
  bot: BotProfile;
  panel: BotPanel | null;
  /**
   * Takes the name of the next dialog, which replaces the open one; null closes.
   */
  open: (panel: BotPanel | null) => void;
  isSending: boolean;
  /** Whether nothing can be sent to the bot at the moment. */
  isBlocked: boolean;
  /**
   * Receives the command with its slash, such as /start, as CommandList builds it.
   */
  onCommand: (text: string) => void;
  /** Whether a message waits for the review. */
  isHolding: boolean;
  /**
   * The same call with or without a waiting message; isHolding changes the label alone.
   */
  onAgree: () => void;
  /**
   * Neither this button nor the one for agreeing closes its dialog; that is left to the parent,
   * through panel.
   */
  onClear: () => void;
}

/** Dialogs stand outside the conversation, and take its colour with them. */
function BotSheet({ bot, children, ...dialog }: DialogProps & { bot: BotProfile }) {
  // The spread comes after size, so a caller's size wins: the clear dialog passes md and the
  // others stay sm. The theme sits on a div inside the Modal, whose content it colours.
  return (
    <Modal size="sm" {...dialog}>
      <div className="bot-sheet" {...botTheme(bot)}>
        {children}
      </div>
    </Modal>
  );
}

/**
 * About shows the first text that isn't empty out of description, intro and a stock sentence: with
 * an empty description and the intro "Hi" it reads "Hi". BotWelcome asks for the intro first, so a
 * bot that has both is introduced differently there.
 */
function Profile({ handle, bot, open, isBlocked, onCommand }: BotDialogsProps) {
  const navigate = useNavigate();
  const { isCopied, copy } = useCopyText(text('Username copied'), text('Could not copy username.'));
  return (
    <>
      <div className="bot-card">
        <BotAvatar bot={bot} size={72} />
        <b dir="auto">{bot.name}</b>
        <p className="bot-handle">
          <Badge>{translate('Bot')}</Badge>
          {translate(botCategoryLabel(bot.appearance?.category))}
        </p>
      </div>
      <div className="bot-actions">
        <Button variant="subtle" leftIcon={<ChatIcon />} onClick={() => open(null)}>
          {translate('Message')}
        </Button>
        <Button
          variant="subtle"
          leftIcon={<ShareIcon />}
          onClick={() => void shareBot(bot.name, handle)}
        >
          {translate('Share')}
        </Button>
        {bot.canEdit && (
          <Button
            variant="subtle"
            leftIcon={<EditIcon />}
            onClick={() => navigate(`/chat/bots/${bot.id}`)}
          >
            {translate('Edit bot')}
          </Button>
        )}
      </div>
      <section>
        <h3>{translate('About')}</h3>
        <p dir="auto">
          {bot.description ||
            bot.appearance?.intro ||
            translate('A little help, one conversation away.')}
        </p>
        <button type="button" className="bot-username" onClick={() => void copy(`@${handle}`)}>
          <span>
            <small>{translate('Username')}</small>
            <bdi dir="ltr">@{handle}</bdi>
          </span>
          {isCopied ? <CheckIcon size={18} /> : <CopyIcon size={18} />}
        </button>
      </section>
      {bot.commands.length > 0 && (
        <section>
          <h3>{translate('Commands')}</h3>
          <CommandList commands={bot.commands} isBlocked={isBlocked} onCommand={onCommand} />
        </section>
      )}
      <section>
        <h3>{translate('Your access, your choice')}</h3>
        <p>
          {translate(
            'Only messages sent here go to this bot. Its team sees collected records when you agree to share them.',
          )}
        </p>
        <Button
          variant="subtle"
          className="mt-2.5 min-h-11"
          leftIcon={<SecurityIcon />}
          onClick={() => open('review')}
        >
          {translate('Review bot permissions')}
        </Button>
      </section>
      <footer>{translate('An automated bot hosted on Osmire')}</footer>
    </>
  );
}

/** The dialogs of a conversation with a bot: its commands, who it is, what it may do, and clearing all. */
export function BotDialogs(props: BotDialogsProps) {
  // isBlocked reaches just the lists of commands. The review's button goes by isSending and
  // bot.enabled, and clearing by isSending, so a conversation with a disabled bot can still be
  // cleared.
  const { bot, panel, open, isSending, isBlocked, onCommand, isHolding, onAgree, onClear } = props;
  useLanguage();
  // What the sheets have in common. With panel at 'review', dialog('review') has open true and the
  // other names get false; every sheet is rendered either way, and this flag decides.
  const dialog = (name: BotPanel) => ({ bot, open: panel === name, onClose: () => open(null) });
  return (
    <>
      <BotSheet
        {...dialog('commands')}
        title={translate('Bot commands')}
        description={translate('Choose what you would like to do.')}
      >
        <CommandList commands={bot.commands} isBlocked={isBlocked} onCommand={onCommand} />
      </BotSheet>
      <BotSheet {...dialog('profile')} title={translate('Bot profile')}>
        <Profile {...props} />
      </BotSheet>
      <BotSheet
        {...dialog('review')}
        title={translate('Review bot permissions')}
        description={translate(
          'Review what this published version can do before sending a message.',
        )}
      >
        <div className="bot-who">
          <BotAvatar bot={bot} size={44} />
          <p>
            <b dir="auto">{bot.name}</b>
            <small>{translate('Version {0}', [bot.publishedVersion ?? 0])}</small>
          </p>
        </div>
        <BotCapabilityList bot={bot} />
        <Button size="lg" fullWidth disabled={isSending || !bot.enabled} onClick={onAgree}>
          {isHolding ? translate('Agree and send') : translate('Continue')}
        </Button>
      </BotSheet>
      <BotSheet
        {...dialog('clear')}
        size="md"
        title={translate('Clear bot conversation?')}
        description={translate(
          'This deletes your messages, memory, runs and collected records for this bot.',
        )}
      >
        <Button variant="danger" size="lg" fullWidth disabled={isSending} onClick={onClear}>
          {translate('Clear conversation')}
        </Button>
      </BotSheet>
    </>
  );
}
