import { cutText } from '@/lib/texts';
import type { MemoryEvidence, MemoryGraph, MemoryNode } from './memoryGraph';
import { evidenceById } from './nodeEvidence';
import type { MemoryNodeKind } from './nodeKinds';
import { PERSIAN_DECIDED, PERSIAN_PLEASE } from './recognisers';

const LOOSE = /\s{2}|[^\S ]/;

/** Most texts have nothing to collapse, and looking is faster than replacing. */
export const collapse = (text: string) =>
  (LOOSE.test(text) ? text.replace(/\s+/g, ' ') : text).trim();

/** Phrases that say no more than the kind of the node does. Each is taken off once, in this order. */
const leadIns: Partial<Record<MemoryNodeKind, readonly RegExp[]>> = {
  decision: [
    /^(?:(?:we|the team|team)\s+)?(?:have\s+)?(?:decided|agreed|approved)\s+(?:(?:that|to|on)\s+)?/i,
    /^(?:final\s+)?decision\s*[:\-–]\s*/i,
    new RegExp(String.raw`^(?:${PERSIAN_DECIDED})\s*(?:(?:که|تا|برای)\s+)?`),
    /^تصمیم\s*[:\-–]\s*/,
  ],
  task: [
    /^(?:please|kindly)\s+/i,
    /^(?:(?:we|i)\s+)?(?:need|have)\s+to\s+/i,
    /^(?:to-do|to do|action\s+item|task)\s*[:\-–]\s*/i,
    new RegExp(String.raw`^(?:${PERSIAN_PLEASE}|لطفا|باید|(?:وظیفه|اقدام)\s*[:\-–])\s*`),
  ],
  topic: [/^(?:topic|project|موضوع|پروژه)\s*[:\-–]\s*/i],
};

const lengths: Partial<Record<MemoryNodeKind, number>> = { topic: 58, decision: 76, task: 76 };
const USUAL_LENGTH = 72;

const CLAUSE_END = /\s[—–]\s|;\s|(?<=[.!?؟])\s/;

function withoutMarkup(text: string): string {
  return collapse(
    text
      .normalize('NFKC')
      .replace(/\[([^\][]*)\]\(https?:\/\/[^()]*\)/gi, '$1')
      .replace(/https?:\/\/\S*/gi, '')
      .replace(/^\s*(?:[#>*•\-–]+|\d+[.)])\s+/, ''),
  );
}

function essence(kind: MemoryNodeKind, text: string): string {
  const phrases = leadIns[kind];
  if (phrases === undefined) return text;
  const end = text.search(CLAUSE_END);
  let short = (end < 0 ? text : text.slice(0, end))
    .replace(/(?:\s+[@#][\p{L}\p{N}\u200c_.-]+)+$/u, '')
    .replace(/[.!?؟،,;:\s]+$/, '')
    .trim();
  for (const phrase of phrases) short = short.replace(phrase, '').trim();
  // "To do" is what most boards call their first list.
  short = short.replace(/^(?:to(?!\s+do$)|که)\s+/i, '');
  return kind === 'topic' ? short : short.replace(/^[a-z]/, (letter) => letter.toUpperCase());
}

function shortened(text: string, length: number): string {
  if (text.length <= length) return text;
  const space = text.lastIndexOf(' ', length);
  return `${cutText(text, space > length / 2 ? space : length).trimEnd()}…`;
}

/** A few words for a text, without links, list marks, and phrases that only lead to the point. */
export function memoryNodeLabel(kind: MemoryNodeKind, text: string): string {
  const clean = withoutMarkup(text);
  if (clean === '') return cutText(text.trim(), USUAL_LENGTH);
  return shortened(essence(kind, clean) || collapse(text), lengths[kind] ?? USUAL_LENGTH);
}

/** Several nodes are made from one transcript or one card, each with a name of its own. */
const isAboutNode = ({ origin, cardId }: MemoryEvidence): boolean =>
  origin !== 'minutes' && origin !== 'transcript' && cardId === undefined;

/** The name that a node is shown with. */
export function nodeDisplayLabel(node: MemoryNode, graph: MemoryGraph): string {
  const { kind, label, evidenceIds } = node;
  if (kind !== 'decision' && kind !== 'task') return memoryNodeLabel(kind, label);
  const latest = evidenceById(graph).get(evidenceIds.at(-1) ?? '');
  return memoryNodeLabel(kind, latest && isAboutNode(latest) ? latest.text : label);
}
