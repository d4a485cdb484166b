/*
 * Lists bots as cards under two tabs, one for the user's own and one for the public directory,
 * with a search field that serves both. Each tab has its query, and `reading` points to the one
 * whose tab is open, so that loading, failure and results are drawn by the same code. Own bots are
 * narrowed down in the browser, while the directory is searched by the server.
 */
import { useQuery } from '@tanstack/react-query';
import { useId, useState } from 'react';
import { readFailure } from '@/api/readFailure';
import { useBotRoutes } from '@/bots/botRoutes';
import { botKeys, botsApi } from '@/bots/botsApi';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { searchForName, typedUsername } from '@/lib/searchText';
import { botPath } from '@/messaging/bots/botInbox';
import { botErrorText } from '@/messaging/bots/botTexts';
import { Skeleton } from '@/ui/controls/Skeleton';
import { TabBar } from '@/ui/controls/TabBar';
import { SearchInput } from '@/ui/search/SearchInput';
import { BotCard } from './BotCard';

/** One's own bots, and those that others have published. */
export function BotLibrary({ userId }: { userId: number }) {
  useLanguage();
  const routes = useBotRoutes();
  const panelId = useId();
  const [isDiscovering, setDiscovering] = useState(false);
  // Shared by both tabs and kept when the tab changes, so a name not found among one's own bots is
  // looked for in the directory at once.
  const [search, setSearch] = useState('');
  const own = useQuery({
    queryKey: botKeys.list(userId),
    queryFn: ({ signal }) => botsApi.list(signal),
  });
  // Asks nothing until the second tab is opened. The search text is part of the key, so each text
  // has its own entry in the cache and a changed text leads to another request.
  const directory = useQuery({
    queryKey: botKeys.directory(userId, search),
    queryFn: ({ signal }) => botsApi.directory(search, signal),
    enabled: isDiscovering,
  });

  // The count is of all own bots, not of those that match the search, and is 0 until the list has
  // arrived.
  const mine = { id: 'mine', label: text('My bots'), count: own.data?.length ?? 0 };
  const discover = { id: 'discover', label: text('Discover bots') };
  const reading = isDiscovering ? directory : own;
  const { data, isPending } = reading;
  const error = readFailure(reading);
  const isWanted = searchForName(typedUsername(search));
  // The directory's answer already fits the search and is not filtered again. Without data this
  // stays undefined, which shows neither the cards nor the words for an empty list.
  const bots = isDiscovering
    ? data
    : data?.filter(({ name, handle }) => isWanted(`${name} ${handle}`));
  // An empty list means "no bot yet" just here: on one's own tab with nothing typed. Otherwise the
  // search had no match.
  const isFirst = !isDiscovering && search === '';

  return (
    <section>
      <div className="bots-bar">
        <TabBar
          label={translate('Bot library')}
          tabs={[mine, discover]}
          selected={isDiscovering ? discover : mine}
          onSelect={({ id }) => setDiscovering(id === discover.id)}
          controls={panelId}
        />
        <SearchInput
          maxLength={64}
          placeholder={translate('Search bots')}
          value={search}
          onType={setSearch}
        />
      </div>
      <div
        id={panelId}
        role="tabpanel"
        aria-label={translate((isDiscovering ? discover : mine).label)}
      >
        {error && (
          <p role="alert" className="mb-3 text-danger">
            {botErrorText(error)}
          </p>
        )}
        {isPending && !error && (
          <div className="bots-grid" role="status" aria-label={translate('Loading bots')}>
            <Skeleton rounded="xl" className="h-48" />
            <Skeleton rounded="xl" className="h-48" />
          </div>
        )}
        {bots && bots.length > 0 && (
          <ul className="bots-grid">
            {bots.map((bot) => (
              <li key={bot.id}>
                <BotCard
                  bot={bot}
                  to={isDiscovering ? botPath(bot.handle) : routes.editor(bot.id)}
                  action={
                    isDiscovering ? translate('Open conversation') : translate('Open workflow')
                  }
                />
              </li>
            ))}
          </ul>
        )}
        {bots?.length === 0 && (
          <div className="bots-none">
            <b>{isFirst ? translate('Your first bot starts here') : translate('No bots found')}</b>
            <p>
              {isFirst
                ? translate('Describe an idea above or choose a template below.')
                : translate('Try another search to find a bot.')}
            </p>
          </div>
        )}
      </div>
    </section>
  );
}
