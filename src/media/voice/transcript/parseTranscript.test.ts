/*
 * Checks how transcripts are read into segments, how long turns are cut, and how the viewer's
 * filter picks among segments. Parsing includes the renaming of speaker labels, which is why
 * `spk_0` is expected as Speaker 1.
 */
import { expect, test } from 'vitest';
import {
  chunkTranscriptSegments,
  parseTranscript,
  transcriptParts,
  transcriptSpeakerLabels,
} from './parseTranscript';
import { filterTranscript } from './TranscriptViewer';

/**
 * Writes each segment as one string and leaves out absent fields, so an unexpected speaker or part
 * shows up as an extra column.
 */
const read = (transcript: string) =>
  parseTranscript(transcript).map(({ kind, speaker, text, part }) =>
    [kind, speaker, text, part].filter((each) => each !== undefined).join(' | '),
  );

test.each<[string, string, string[]]>([
  [
    'two turns on one line are two',
    'Speaker 1: Hello. Speaker  2 : Hi.',
    ['speech | Speaker 1 | Hello.', 'speech | Speaker 2 | Hi.'],
  ],
  [
    'a line without a speaker goes on with what stands above it',
    'Well.\r\n\r\nspk_0: One\n  and two\n',
    ['text | Well.', 'speech | Speaker 1 | One\nand two'],
  ],
  [
    'a speaker on a line of their own says what follows',
    'Speaker 1:\nHello.',
    ['speech | Speaker 1 | Hello.'],
  ],
  [
    'parts begin with their headings',
    '[Recording part 1] Before.\n[applause]\n[Recording PART 2]\nSpeaker 1: After.',
    [
      'part | [Recording part 1] | [Recording part 1]',
      'text | Before.\n[applause] | [Recording part 1]',
      'part | [Recording PART 2] | [Recording PART 2]',
      'speech | Speaker 1 | After. | [Recording PART 2]',
    ],
  ],
  [
    'other brackets are text',
    '[counterpart 2]\n[part 2 of it]',
    ['text | [counterpart 2]\n[part 2 of it]'],
  ],
])('%s', (_, transcript, expected) => {
  expect(read(transcript)).toEqual(expected);
});

test('long turns are cut at spaces where there are any', () => {
  const sizes = (text: string) =>
    chunkTranscriptSegments([{ kind: 'speech', speaker: 'Speaker 1', text }]).map(
      ({ text: piece, continuation, speaker }) => [piece.length, continuation, speaker],
    );
  // With no space to cut at, pieces end at the limit: 5000 is 2200 + 2200 + 600. The first has
  // `continuation` false, which tells it from a turn that was never cut.
  expect(sizes('a'.repeat(5000))).toEqual([
    [2200, false, 'Speaker 1'],
    [2200, true, 'Speaker 1'],
    [600, true, 'Speaker 1'],
  ]);
  // The space at 1500 lies beyond half the limit, 1100, so the cut is made there. The space itself
  // is trimmed off, which leaves 1500 on both sides.
  expect(sizes(`${'a'.repeat(1500)} ${'b'.repeat(1500)}`).map(([size]) => size)).toEqual([
    1500, 1500,
  ]);
  // A text of exactly the limit is handed back as it was, with `continuation` unset.
  expect(sizes('a'.repeat(2200))).toEqual([[2200, undefined, 'Speaker 1']]);
});

test('a part, a speaker in it and a word are found', () => {
  const segments = parseTranscript(
    '[x part 1]\nSpeaker 1: Keys\nSpeaker 2: Water\n[x part 2]\nSpeaker 1: keys again',
  );
  expect(transcriptSpeakerLabels(segments).map(({ label }) => label)).toEqual([
    'Part 1 · Speaker 1',
    'Part 1 · Speaker 2',
    'Part 2 · Speaker 1',
  ]);
  const [part = ''] = transcriptParts(segments);
  // The key includes the part, so it stands for Speaker 1 of the first part only.
  const speaker = transcriptSpeakerLabels(segments)[0]?.key ?? '';
  const find = (filter: Partial<Parameters<typeof filterTranscript>[1]>) =>
    filterTranscript(segments, { part: null, speaker: null, words: '', ...filter }).map(
      ({ text }) => text,
    );
  // Two headings and three turns.
  expect(find({})).toHaveLength(5);
  expect(find({ part })).toEqual(['[x part 1]', 'Keys', 'Water']);
  expect(find({ part, speaker })).toEqual(['Keys']);
  // Case and outer spaces do not matter, and headings drop out once words are set.
  expect(find({ words: ' KEYS ' })).toEqual(['Keys', 'keys again']);
  // Found by the speaker's name, which is not in the text.
  expect(find({ words: 'speaker 2' })).toEqual(['Water']);
});
