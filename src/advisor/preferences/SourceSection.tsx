/*
 * Lets a person pick where the advisor's context comes from: one of three broad cards or a single
 * conversation found by name. Both kinds write the same `sourceId` in the caller's draft, so
 * choosing one replaces the other. The checkbox for conversation context is a separate field, and
 * a warning appears when a wide choice needs it. Only the search text is held here; nothing is
 * stored until the dialog saves.
 */
import { useState } from 'react';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { searchForName } from '@/lib/searchText';
import { getDialogDisplayInfo } from '@/messaging/dialogs/dialogDisplay';
import { useDialogsToChoose } from '@/messaging/dialogs/dialogHooks';
import { Avatar } from '@/ui/controls/Avatar';
import { Checkbox } from '@/ui/forms/Checkbox';
import {
  BookmarkIcon,
  CheckIcon,
  type IconComponent,
  MessagesSquare,
  PeopleIcon,
  SecurityIcon,
} from '@/ui/icons';
import { SearchInput } from '@/ui/search/SearchInput';
import { type AdvisorPreferences, isWideSource } from './advisorPreferences';

interface SourceCard {
  /**
   * Written to `sourceId` as it stands, so it must be a value that `ContextSource` and
   * `isWideSource` know.
   */
  id: string;
  Icon: IconComponent;
  title: string;
  detail: string;
}

/**
 * Built once when the module loads, so the texts go through `translate` at each render to follow
 * the language.
 */
const cards: readonly SourceCard[] = [
  {
    id: 'all',
    Icon: MessagesSquare,
    title: text('All conversations'),
    detail: text('Direct chats & groups'),
  },
  {
    id: 'groups',
    Icon: PeopleIcon,
    title: text('Groups'),
    detail: text('Your group conversations'),
  },
  {
    id: 'saved_only',
    Icon: BookmarkIcon,
    title: text('Saved messages'),
    detail: text('Your personal collection'),
  },
];

interface SourceSectionProps {
  draft: AdvisorPreferences;
  onChange: (fields: Partial<AdvisorPreferences>) => void;
  /**
   * Fills the {0} in the closing notice on where selected context is shared.
   */
  providerLabel: string;
}

/** Which conversations the advisor takes its context from. */
export function SourceSection({ draft, onChange, providerLabel }: SourceSectionProps) {
  useLanguage();
  const [search, setSearch] = useState('');
  const { sourceId, allowAllDialogs } = draft;
  const isWanted = searchForName(search);
  // The hook may give nothing, and the filters below need a list.
  const dialogs = useDialogsToChoose() ?? [];
  // Saved messages are left out because they have a card of their own. The display fields are
  // merged in before the name filter, so the search goes by the name that is shown, and they win
  // over fields of the same name in the dialog.
  const found = dialogs
    .filter(({ savedMessages }) => !savedMessages)
    .map((dialog) => ({ ...dialog, ...getDialogDisplayInfo(dialog) }))
    .filter(({ name }) => isWanted(name));
  // The warning mirrors the check in `saveAdvisorPreferences`, which throws for a wide source
  // without permission. With 'groups' and the box unticked it shows; with '42' it does not, since
  // saving then grants consent for conversation 42 alone. 'saved_only' needs no tick either.
  return (
    <>
      <h3>{translate('Where should context come from?')}</h3>
      <p>{translate('Uses recent available excerpts, not unlimited conversation history.')}</p>
      <div className="advisor-sources">
        {cards.map(({ id, Icon, title, detail }) => (
          <button
            key={id}
            type="button"
            aria-pressed={id === sourceId}
            onClick={() => onChange({ sourceId: id })}
          >
            <Icon size={21} />
            <b>{translate(title)}</b>
            <small>{translate(detail)}</small>
            {id === sourceId && (
              <i>
                <CheckIcon size={14} />
              </i>
            )}
          </button>
        ))}
      </div>
      {isWideSource(sourceId) && !allowAllDialogs && (
        <p role="status" className="advisor-warning">
          {translate('Enable conversation context below to use this selection.')}
        </p>
      )}
      <Checkbox
        checked={allowAllDialogs}
        onChange={(allow) => onChange({ allowAllDialogs: allow })}
      >
        <span>
          <b>{translate('Allow conversation context')}</b>
          <small>
            {translate(
              'Allow recent messages from direct chats and groups to be used for the selected scope. Turning this off keeps only individually approved chats available.',
            )}
          </small>
        </span>
      </Checkbox>
      <p className="form-label">{translate('Or choose one conversation')}</p>
      <SearchInput
        value={search}
        placeholder={translate('Search chats and groups…')}
        onType={setSearch}
      />
      <ul className="advisor-dialogs">
        {found.map(({ dialogId, type, name, avatarUrl }) => {
          // Ids are numbers but `sourceId` is text: conversation 42 is chosen when it holds '42'.
          // A card's id such as 'all' never equals a number written out, so no row is marked along
          // with a card.
          const isChosen = sourceId === String(dialogId);
          return (
            <li key={dialogId}>
              <button
                type="button"
                className="list-row"
                aria-pressed={isChosen}
                onClick={() => onChange({ sourceId: String(dialogId) })}
              >
                <Avatar name={name} src={avatarUrl} size={36} />
                <span>
                  <b>
                    <bdi>{name}</bdi>
                  </b>
                  <small>{translate(type === 'direct' ? 'Chat' : 'Group')}</small>
                </span>
                {isChosen && <CheckIcon size={18} />}
              </button>
            </li>
          );
        })}
      </ul>
      {found.length === 0 && <p role="status">{translate('No conversations found.')}</p>}
      <p className="advisor-where">
        <SecurityIcon size={18} />
        {translate(
          'Messages are decrypted on this device. Selected context is shared with {0} when you ask Osmire AI.',
          [providerLabel],
        )}
      </p>
    </>
  );
}
