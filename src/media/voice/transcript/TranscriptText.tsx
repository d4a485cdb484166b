/*
 * Draws one parsed segment, either as the heading of a part or as a paragraph with its speaker, if
 * any, above it.
 */
import { textDirection } from '@/lib/texts';
import { isolateNumbers } from '@/ui/isolateNumbers';
import type { TranscriptSegment } from './parseTranscript';

/**
 * Takes off the outer brackets: `[Recording part 2]` becomes `Recording part 2`.
 */
const headingText = (heading: string) => heading.replace(/^\[|\]$/g, '');

interface TranscriptTextProps {
  segment: TranscriptSegment;
  /** Where parts are mixed, each piece says whose it is. */
  namesPart?: boolean;
}

/** One speaker's turn, or the heading of a part. */
export function TranscriptText({ segment, namesPart = false }: TranscriptTextProps) {
  const { kind, speaker, text, part } = segment;
  if (kind === 'part') {
    return (
      <h4 dir="auto" className="transcript-part">
        {headingText(text)}
      </h4>
    );
  }
  // The direction is worked out from the words, and the speaker's name inherits it.
  return (
    <div dir={textDirection(text)} className="transcript-turn">
      {speaker !== undefined && (
        <p className="transcript-speaker">
          <bdi>{speaker}</bdi>
          {namesPart && part !== undefined && <bdi>{headingText(part)}</bdi>}
        </p>
      )}
      <p dir="auto">{isolateNumbers(text)}</p>
    </div>
  );
}
