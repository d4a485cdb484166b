/*
 * Shows a transcript as a card that can be copied, hidden or run again, and shortens it when it is
 * long. The string is parsed into segments, and from these come the number of parts, the choice to
 * shorten and the lines drawn. Copying and the viewer take the string itself, so the shortening
 * does not touch them.
 */
import { useMemo, useState } from 'react';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { CheckIcon, CopyIcon, XIcon } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { parseTranscript, transcriptParts } from './parseTranscript';
import { TranscriptText } from './TranscriptText';
import { useCopied } from './useCopied';

/**
 * The viewer is a named export, so it is handed on as a default one. The dynamic import keeps it
 * out of what the card loads statically.
 */
const TranscriptViewer = lazyPart(async () => ({
  default: (await import('./TranscriptViewer')).TranscriptViewer,
}));

/** Longer ones show how they begin, and open in a window of their own. */
const LONGEST = 1200;
const MOST_SEGMENTS = 7;
/**
 * Counts segments, not characters: a single turn of 1300 characters is still put out in full, with
 * `data-cut` set around it.
 */
const SHOWN_OF_LONG = 4;

interface TranscriptCardProps {
  transcript: string;
  onHide: () => void;
  onRunAgain: () => void;
}

/** What is said in a voice message, under its player. */
export function TranscriptCard({ transcript, onHide, onRunAgain }: TranscriptCardProps) {
  const segments = useMemo(() => parseTranscript(transcript), [transcript]);
  const [isOpen, setOpen] = useState(false);
  const { isCopied, copy } = useCopied();
  // Distinct headings, so two that read the same count once.
  const parts = transcriptParts(segments).length;
  // Either measure is enough: eight short turns are long, and so is one turn of 1201 characters.
  // Headings count as segments too.
  const isLong = transcript.length > LONGEST || segments.length > MOST_SEGMENTS;
  return (
    <section className="voice-panel" aria-label={translate('Transcript')}>
      <header className="voice-panel-head">
        <p className="voice-heading">
          <b>{translate('Transcript')}</b>
          {parts > 1 && <small>{translate('{0} parts', [parts])}</small>}
        </p>
        <button
          type="button"
          className="voice-action"
          aria-label={translate('Copy transcript')}
          onClick={() => void copy(transcript)}
        >
          {isCopied ? <CheckIcon size={16} /> : <CopyIcon size={16} />}
          {isCopied ? translate('Copied') : translate('Copy')}
        </button>
        <IconButton label={translate('Hide transcript')} size="sm" onClick={onHide}>
          <XIcon />
        </IconButton>
      </header>
      <div className="transcript-lines" data-cut={isLong || undefined}>
        {(isLong ? segments.slice(0, SHOWN_OF_LONG) : segments).map((segment, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a transcript never changes its order
          <TranscriptText key={i} segment={segment} />
        ))}
      </div>
      <footer className="voice-buttons">
        {isLong && (
          <Button variant="subtle" size="sm" onClick={() => setOpen(true)}>
            {parts > 1
              ? translate('Read all {0} parts', [parts])
              : translate('Read full transcript')}
          </Button>
        )}
        <Button variant="ghost" size="sm" onClick={onRunAgain}>
          {translate('Run again')}
        </Button>
      </footer>
      {isOpen && <TranscriptViewer transcript={transcript} onClose={() => setOpen(false)} />}
    </section>
  );
}
