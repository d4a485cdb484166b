import { text } from '@/i18n/text';

/** In the order of the buttons that filter by them. */
export const memoryNodeKinds = [
  'conversation',
  'board',
  'voice',
  'person',
  'topic',
  'decision',
  'task',
  'file',
  'date',
  'message',
] as const;
export type MemoryNodeKind = (typeof memoryNodeKinds)[number];

interface KindTraits {
  /** In English. */
  name: string;
  color: string;
  /** How much a node of this kind counts for the order of a list. */
  rank: number;
}

export const kindTraits: Readonly<Record<MemoryNodeKind, KindTraits>> = {
  conversation: { name: text('Conversations'), color: '#8b7cf6', rank: 8 },
  board: { name: text('Boards'), color: '#a78bfa', rank: 9 },
  voice: { name: text('Voice notes'), color: '#f472b6', rank: 8 },
  person: { name: text('People'), color: '#38bdf8', rank: 4 },
  topic: { name: text('Topics'), color: '#6ee7b7', rank: 5 },
  decision: { name: text('Decisions'), color: '#fbbf24', rank: 7 },
  task: { name: text('Tasks'), color: '#fb7185', rank: 6 },
  file: { name: text('Files'), color: '#c4b5fd', rank: 4 },
  date: { name: text('Dates'), color: '#93c5fd', rank: 3 },
  message: { name: text('Messages'), color: '#a5b4c7', rank: 1 },
};

export type MemoryHubId = 'actions' | 'ideas' | 'sources';

interface MemoryHub {
  id: MemoryHubId;
  kinds: readonly MemoryNodeKind[];
  color: string;
}

/** The kinds gather around these; their order is their place on the map. */
export const memoryHubs: readonly MemoryHub[] = [
  { id: 'actions', kinds: ['decision', 'task', 'date'], color: '#fbbf24' },
  { id: 'ideas', kinds: ['topic', 'voice', 'file'], color: '#6ee7b7' },
  { id: 'sources', kinds: ['board', 'conversation', 'person'], color: '#8b7cf6' },
];

export const hubOfKind = (kind: MemoryNodeKind): MemoryHubId =>
  memoryHubs.find(({ kinds }) => kinds.includes(kind))?.id ?? 'ideas';
