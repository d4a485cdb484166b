/*
 * Offers ready questions, a search field and a row of kinds to narrow the map. The filter belongs
 * to the caller: what is chosen or typed goes out through `onNarrow` and shows here only when it
 * comes back in `filter`.
 */
import type { CSSProperties } from 'react';
import { kindTraits, memoryNodeKinds } from '@/advisor/memory/graph/nodeKinds';
import { translate, useLanguage } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { XIcon } from '@/ui/icons';
import { SearchInput } from '@/ui/search/SearchInput';
import { quickQuestions } from './questions';
import type { MemoryFilter } from './shownMemories';

interface MapToolsProps {
  filter: MemoryFilter;
  /**
   * Gets only the field that changed, and the caller has to merge it with the rest. Choosing a
   * kind sends `{ kind }` without the search, so replacing the whole filter would lose what was
   * typed.
   */
  onNarrow: (change: Partial<MemoryFilter>) => void;
  /**
   * Without it the row of questions is left out. It gets the question in the language of the
   * reader, not the shorter caption on the button.
   */
  onAsk?: (question: string) => void;
}

export function MapTools({ filter, onNarrow, onAsk }: MapToolsProps) {
  useLanguage();
  // 'all' is not a member of `memoryNodeKinds` as drawn below but has its own button before them,
  // which takes the restriction back.
  const { kind: chosen, search } = filter;
  return (
    <>
      <div className="memory-tools">
        {onAsk && (
          <div className="memory-questions">
            {quickQuestions.map(({ caption, question }) => (
              <button key={caption} type="button" onClick={() => onAsk(translate(question))}>
                {translate(caption)}
              </button>
            ))}
          </div>
        )}
        <SearchInput
          value={search}
          placeholder={translate('Find a person, project, decision…')}
          aria-label={translate('Search memories')}
          onType={(typed) => onNarrow({ search: typed })}
          rightSlot={
            search !== '' && (
              <IconButton
                size="sm"
                label={translate('Clear search')}
                onClick={() => onNarrow({ search: '' })}
              >
                <XIcon />
              </IconButton>
            )
          }
        />
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset cannot be a flex container everywhere */}
      <div className="memory-kinds" role="group" aria-label={translate('Filter memory type')}>
        <button
          type="button"
          className="chip"
          aria-pressed={chosen === 'all'}
          onClick={() => onNarrow({ kind: 'all' })}
        >
          {translate('All')}
        </button>
        {memoryNodeKinds.map((kind) => (
          <button
            key={kind}
            type="button"
            className="chip"
            aria-pressed={chosen === kind}
            onClick={() => onNarrow({ kind })}
          >
            <i className="memory-mark" style={{ '--k': kindTraits[kind].color } as CSSProperties} />
            {translate(kindTraits[kind].name)}
          </button>
        ))}
      </div>
    </>
  );
}
