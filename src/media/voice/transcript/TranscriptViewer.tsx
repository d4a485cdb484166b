/*
 * Shows a whole transcript in a modal, to be narrowed by part, speaker and words. The string is
 * parsed into segments, which are then cut into pieces; the filter runs over the pieces, while the
 * choices of parts and speakers come from the uncut segments. One filter state feeds the controls
 * at once, and a deferred copy of it feeds the list. Copying and downloading take the transcript
 * as it came, whatever the filter.
 */
import './transcriptViewer.css';
import { useDeferredValue, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { plural, translate, useLanguage } from '@/i18n/translate';
import { saveFile } from '@/lib/saveFile';
import { searchFor } from '@/lib/searchText';
import { IconButton } from '@/ui/controls/IconButton';
import { CheckIcon, CopyIcon, DownloadIcon, XIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { SearchInput } from '@/ui/search/SearchInput';
import {
  chunkTranscriptSegments,
  parseTranscript,
  partNumber,
  speakerKey,
  type TranscriptSegment,
  transcriptParts,
  transcriptSpeakerLabels,
} from './parseTranscript';
import { TranscriptText } from './TranscriptText';
import { useCopied } from './useCopied';

interface Filter {
  /** Null: all of them. */
  part: string | null;
  /**
   * A key from `speakerKey`, not a name, so Speaker 1 of one part is not mixed up with Speaker 1
   * of another. Null: everybody.
   */
  speaker: string | null;
  /**
   * Kept as typed, spaces included; `filterTranscript` trims it.
   */
  words: string;
}

/**
 * Keeps the order of the segments, and all conditions must hold together. Headings pass only while
 * neither a speaker nor words are set: with `[x part 1]` chosen, its heading and turns are shown;
 * with a speaker added, just that speaker's turns.
 */
export function filterTranscript(
  segments: readonly TranscriptSegment[],
  { part, speaker, words }: Filter,
): TranscriptSegment[] {
  // With only a speaker chosen the words are empty, and the matcher then has to accept every text.
  const isWanted = searchFor(words.trim());
  return segments.filter((segment) => {
    // A heading carries itself as its `part`, so it passes along with what stands under it.
    if (part !== null && segment.part !== part) return false;
    if (speaker === null && words.trim() === '') return true;
    if (segment.kind === 'part') return false;
    if (speaker !== null && speakerKey(segment) !== speaker) return false;
    // The name is searched as well, so `speaker 2` finds turns that do not contain those words.
    // The line break keeps it apart from the end of the text.
    return isWanted(`${segment.text}\n${segment.speaker ?? ''}`);
  });
}

interface ChoicesProps {
  label: string;
  all: string;
  /** What a press chooses, and how it is called. */
  choices: readonly (readonly [string, string])[];
  /**
   * The key of the pressed choice; null presses the one called `all`.
   */
  value: string | null;
  onChoose: (value: string | null) => void;
}

/**
 * A row of buttons with one pressed. The choice for null is put in front here, so callers pass
 * only the real ones and get null back when the limit is lifted.
 */
function Choices({ label, all, choices, value, onChoose }: ChoicesProps) {
  return (
    <fieldset aria-label={label} className="transcript-choices">
      {[[null, all] as const, ...choices].map(([key, name]) => (
        <button
          key={key}
          type="button"
          className="chip"
          aria-pressed={key === value}
          onClick={() => onChoose(key)}
        >
          <bdi>{name}</bdi>
        </button>
      ))}
    </fieldset>
  );
}

interface TranscriptViewerProps {
  transcript: string;
  onClose: () => void;
}

/** A long transcript on the whole window, to be read and searched. */
export function TranscriptViewer({ transcript, onClose }: TranscriptViewerProps) {
  useLanguage();
  const segments = useMemo(() => parseTranscript(transcript), [transcript]);
  // A turn of 5000 letters without a space becomes pieces of 2200, 2200 and 600. Each piece keeps
  // its speaker and part, so the filter treats it like a whole turn.
  const pieces = useMemo(() => chunkTranscriptSegments(segments), [segments]);
  const [filter, setFilter] = useState<Filter>({ part: null, speaker: null, words: '' });
  const { part, speaker, words } = filter;
  // Merges into the latest state, so a change of one field leaves the others as they are.
  const change = (fields: Partial<Filter>) => setFilter((now) => ({ ...now, ...fields }));
  // Lets the search field follow the typing while the longer work of filtering and drawing the
  // list comes after.
  const applied = useDeferredValue(filter);
  const shown = useMemo(() => filterTranscript(pieces, applied), [pieces, applied]);
  const { isCopied, copy } = useCopied();

  const list = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is found begins at its top
  useLayoutEffect(() => {
    // Runs before the browser paints, so a new result is not first seen at the old scroll
    // position. It follows `applied`, because that is what changes the list.
    list.current?.scrollTo({ top: 0 });
  }, [applied]);

  const parts = transcriptParts(segments);
  const everybody = transcriptSpeakerLabels(segments);
  // Only those who speak in the chosen part. Choosing a part also resets the speaker: the key
  // holds the part, so one kept from part 1 would match nothing in part 2.
  const speakers =
    part === null
      ? everybody
      : transcriptSpeakerLabels(segments.filter((segment) => segment.part === part));
  return (
    <Modal
      open
      bare
      size="lg"
      className="transcript-viewer"
      ariaLabel={translate('Transcript')}
      initialFocus="panel"
      onClose={onClose}
    >
      <header className="transcript-head">
        <div>
          <h2 className="dialog-title">{translate('Transcript')}</h2>
          <p className="text-muted">
            {parts.length > 1
              ? translate(
                  plural(
                    everybody.length,
                    '{0} parts · {1} speaker label',
                    '{0} parts · {1} speaker labels',
                  ),
                  [parts.length, everybody.length],
                )
              : translate(plural(everybody.length, '{0} speaker label', '{0} speaker labels'), [
                  everybody.length,
                ])}
          </p>
        </div>
        <IconButton label={translate('Copy transcript')} onClick={() => void copy(transcript)}>
          {isCopied ? <CheckIcon /> : <CopyIcon />}
        </IconButton>
        <IconButton
          label={translate('Download transcript')}
          onClick={() => saveFile('osmire-transcript.txt', transcript)}
        >
          <DownloadIcon />
        </IconButton>
        {/* In the search, the focus would open the keyboard of a phone. */}
        <IconButton label={translate('Close transcript')} autoFocus onClick={onClose}>
          <XIcon />
        </IconButton>
      </header>
      <div className="transcript-filters">
        <SearchInput
          value={words}
          placeholder={translate('Search transcript')}
          onType={(typed) => change({ words: typed })}
        />
        {parts.length > 1 && (
          <Choices
            label={translate('Filter by part')}
            all={translate('All parts')}
            choices={parts.map((heading) => [
              heading,
              translate('Part {0}', [Number(partNumber(heading)) || '?']),
            ])}
            value={part}
            onChoose={(chosen) => change({ part: chosen, speaker: null })}
          />
        )}
        {speakers.length > 1 && (
          <Choices
            label={translate('Filter by speaker')}
            all={translate('All speakers')}
            choices={speakers.map(({ key, label }) => [
              key,
              part === null ? label : label.replace(/^Part \d+ · /, ''),
            ])}
            value={speaker}
            onChoose={(chosen) => change({ speaker: chosen })}
          />
        )}
      </div>
      <section
        ref={list}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
        tabIndex={0}
        aria-label={translate('Transcript')}
        className="transcript-list"
      >
        {shown.map((segment, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a transcript never changes its order
          <TranscriptText key={i} segment={segment} namesPart={parts.length > 1} />
        ))}
        {shown.length === 0 && (
          <p className="transcript-nothing">{translate('No matching transcript text')}</p>
        )}
      </section>
    </Modal>
  );
}
