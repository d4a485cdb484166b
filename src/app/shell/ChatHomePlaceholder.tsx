/*
 * Shows a home with shortcuts where a conversation would stand. The easy mode setting picks one of
 * two layouts: a few large tiles, or a welcome with two actions and some hints. The buttons for a
 * new chat and for search only send page events, which are answered elsewhere, while the links of
 * the simple layout go through the router. Labels pass through `text` where they are chosen and
 * through `translate` where they are drawn.
 */
import { Link } from 'react-router';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { sendPageEvent } from '@/lib/pageEvents';
import { Logo } from '@/ui/controls/Logo';
import {
  AiIcon,
  ChecklistIcon,
  ComposeIcon,
  type IconComponent,
  RefreshIcon,
  SearchIcon,
  SecurityIcon,
} from '@/ui/icons';

// The conversation list opens both; it stands beside this pane.
const openNewChat = () => sendPageEvent('osmire:open-new-chat');
/**
 * Takes no arguments, so it can serve as a click handler directly, and the click itself is not
 * passed on with the event.
 */
const openSearch = () => sendPageEvent('osmire:open-global-search');

/**
 * Shared by the two buttons and the two links of the simple home, so that both kinds look alike.
 */
const tile =
  'control flex min-h-24 flex-col items-center justify-center gap-2 rounded-lg p-4 text-center font-medium';

/**
 * Expects what `text` returned, not a finished translation, because it calls `translate` itself.
 */
function TileContent({ Icon, label }: { Icon: IconComponent; label: string }) {
  return (
    <>
      <Icon className="text-accent-ink" />
      {translate(label)}
    </>
  );
}

/**
 * Two of the tiles leave for another route; the other two stay here and let the conversation list
 * act.
 */
function SimpleHome() {
  return (
    <section className="glass w-full max-w-md p-6">
      <header className="mb-5 flex items-center gap-3">
        <Logo size={36} withWordmark={false} />
        <h2 className="font-semibold text-xl">{translate('Your chats')}</h2>
      </header>
      <div className="grid grid-cols-2 gap-3">
        <button type="button" className={tile} onClick={openNewChat}>
          <TileContent Icon={ComposeIcon} label={text('New chat')} />
        </button>
        <button type="button" className={tile} onClick={openSearch}>
          <TileContent Icon={SearchIcon} label={text('Find a chat')} />
        </button>
        <Link className={tile} to="/settings/ai">
          <TileContent Icon={AiIcon} label={text('AI tools')} />
        </Link>
        <Link className={tile} to="/chat/boards">
          <TileContent Icon={ChecklistIcon} label={text('Tasks')} />
        </Link>
      </div>
    </section>
  );
}

/**
 * `title` and `detail` are handed over before translation; `Action` translates both when it draws
 * them.
 */
interface ActionProps {
  Icon: IconComponent;
  title: string;
  detail: string;
  isPrimary?: boolean;
  onPress: () => void;
}

function Action({ Icon, title, detail, isPrimary = false, onPress }: ActionProps) {
  // The detail line below follows the same choice: `text-muted` on it would override the colour
  // that it inherits from `text-on-accent`.
  const look = isPrimary ? 'bg-accent text-on-accent hover:bg-accent-hover' : 'control';
  return (
    <button
      type="button"
      className={`flex items-center gap-3.5 rounded-lg px-5 py-3.5 text-start ${look}`}
      onClick={onPress}
    >
      <Icon size={20} className="shrink-0" />
      <span>
        <span className="block font-semibold">{translate(title)}</span>
        <span className={isPrimary ? 'text-sm' : 'text-muted text-sm'}>{translate(detail)}</span>
      </span>
    </button>
  );
}

/**
 * The grid of actions fits its columns to the width: each takes at least 14rem, or the whole width
 * where there is less than that. With a gap of 0.75rem, two stand side by side from 28.75rem on;
 * in a pane of 25rem they are stacked. Without the `min(100%, …)` a column would stick out of a
 * pane narrower than 14rem.
 */
function FullHome() {
  return (
    <section className="flex max-w-xl flex-col items-center text-center">
      <span className="relative mb-7 grid rounded-2xl shadow-[0_0_88px_12px_hsl(var(--accent)/0.32)]">
        <span className="absolute -inset-3 still:animate-none animate-pulse rounded-2xl border border-accent/40" />
        <Logo size={56} withWordmark={false} />
      </span>
      <h2 className="text-balance font-bold text-2xl tracking-tight">
        {translate('Everything starts here')}
      </h2>
      <p className="mt-2 max-w-lg text-balance text-muted">
        {translate('Message someone, discover a public community, or pick up where you left off.')}
      </p>
      <div className="my-7 grid w-full max-w-lg grid-cols-[repeat(auto-fit,minmax(min(100%,14rem),1fr))] gap-3">
        <Action
          isPrimary
          Icon={ComposeIcon}
          title={text('New conversation')}
          detail={text('Person, group, or channel')}
          onPress={openNewChat}
        />
        <Action
          Icon={SearchIcon}
          title={text('Find anything')}
          detail={text('People and communities')}
          onPress={openSearch}
        />
      </div>
      <ul className="flex flex-wrap justify-center gap-x-5 gap-y-2 text-muted text-sm">
        <li className="flex items-center gap-1.5">
          <SecurityIcon size={16} />
          {translate('Privacy you control')}
        </li>
        <li className="flex items-center gap-1.5">
          <kbd className="rounded-sm border border-border px-1.5 font-medium text-xs">
            {translate('Ctrl K')}
          </kbd>
          {translate('Quick search')}
        </li>
        <li className="flex items-center gap-1.5">
          <RefreshIcon size={16} />
          {translate('Synced everywhere')}
        </li>
      </ul>
    </section>
  );
}

/** Fills the conversation pane while no conversation is open. */
export function ChatHomePlaceholder() {
  // The layouts and their parts have no language hook of their own, so their words change only
  // when this component renders again.
  useLanguage();
  const isSimple = useEasyModeStore((state) => state.enabled);
  // A grid row grows with its content, so on a low screen the home begins at the top of the
  // scrolled area instead of being centred beyond its upper edge.
  return (
    <div className="grid h-full grid-cols-1 place-items-center overflow-y-auto p-6">
      {isSimple ? <SimpleHome /> : <FullHome />}
    </div>
  );
}
