import { cutText } from '@/lib/texts';
import { normalizeSpeakerLabels } from './transcriptCache';

export interface TranscriptSegment {
  /** `part`: the heading of a part of a long recording. `speech`: what one speaker said without a break. */
  kind: 'part' | 'text' | 'speech';
  speaker?: string;
  text: string;
  /** The heading that it stands under. */
  part?: string;
  /** Set on pieces of a segment that has been cut; false on the first one. */
  continuation?: boolean;
}

const LONGEST = 2200;
const partHeading = /^\[[^\]]*\bpart\s+\d+\]/i;
const speakerTurn = /\bSpeaker\s+\d+\s*:/gi;

/** Reads what a transcriber wrote: headings of parts, and who said what. */
export function parseTranscript(transcript: string): TranscriptSegment[] {
  const segments: TranscriptSegment[] = [];
  let part: string | undefined;
  const add = (segment: TranscriptSegment) =>
    segments.push(part === undefined ? segment : { ...segment, part });

  /** A line that names nobody goes on with what stands above it. */
  function addLoose(text: string) {
    if (text === '') return;
    const last = segments.at(-1);
    if (last === undefined || last.kind === 'part') add({ kind: 'text', text });
    else last.text = last.text === '' ? text : `${last.text}\n${text}`;
  }

  for (const line of normalizeSpeakerLabels(transcript).split('\n')) {
    let rest = line.trim();
    const heading = partHeading.exec(rest)?.[0];
    if (heading !== undefined) {
      part = heading;
      add({ kind: 'part', text: heading });
      rest = rest.slice(heading.length).trim();
    }
    const turns = [...rest.matchAll(speakerTurn)];
    addLoose(rest.slice(0, turns[0]?.index).trim());
    turns.forEach((turn, i) => {
      const [label] = turn;
      add({
        kind: 'speech',
        speaker: label.replace(/\s*:$/, '').replace(/\s+/g, ' '),
        text: rest.slice(turn.index + label.length, turns[i + 1]?.index).trim(),
      });
    });
  }
  return segments;
}

/** Cuts at a space, unless that would leave less than half a piece. */
function cutPlace(text: string, limit: number): number {
  const space = text.lastIndexOf(' ', limit);
  return space < limit / 2 ? cutText(text, limit).length : space;
}

/** Pieces of a size that can be drawn without a pause. */
export function chunkTranscriptSegments(
  segments: readonly TranscriptSegment[],
  limit = LONGEST,
): TranscriptSegment[] {
  return segments.flatMap((segment) => {
    if (segment.kind === 'part' || segment.text.length <= limit) return [segment];
    const pieces: TranscriptSegment[] = [];
    let rest = segment.text;
    while (rest !== '') {
      const end = rest.length <= limit ? rest.length : cutPlace(rest, limit);
      const text = rest.slice(0, end).trim();
      pieces.push({ ...segment, text, continuation: pieces.length > 0 });
      rest = rest.slice(end).trimStart();
    }
    return pieces;
  });
}

/** The same name in another part may be another person. */
export const speakerKey = ({ part = '', speaker = '' }: TranscriptSegment) => `${part}\0${speaker}`;

export const partNumber = (heading: string) => /\bpart\s+(\d+)/i.exec(heading)?.[1];

interface SpeakerLabel {
  key: string;
  label: string;
}

/** Everybody who speaks, in the order in which they begin. */
export function transcriptSpeakerLabels(segments: readonly TranscriptSegment[]): SpeakerLabel[] {
  const labels = new Map<string, string>();
  for (const segment of segments) {
    const { speaker, part = '' } = segment;
    const key = speakerKey(segment);
    if (speaker === undefined || labels.has(key)) continue;
    const number = partNumber(part);
    labels.set(key, number === undefined ? speaker : `Part ${number} · ${speaker}`);
  }
  return [...labels].map(([key, label]) => ({ key, label }));
}

/** The headings of the parts, in order. */
export function transcriptParts(segments: readonly TranscriptSegment[]): string[] {
  return [...new Set(segments.filter(({ kind }) => kind === 'part').map(({ text }) => text))];
}
