/** A suggestion that somebody has taken into a note. */
export interface AiEdit {
  isAddition: boolean;
  /** The note then. */
  before: string;
  after: string;
}

export const addition = (before: string, suggestion: string): AiEdit => ({
  isAddition: true,
  before,
  after: `${before}\n\n${suggestion}`.trim(),
});

export const replacement = (before: string, after: string): AiEdit => ({
  isAddition: false,
  before,
  after,
});

/** The note without the words of AI; null where only the old note could come back, without what was written since. */
export function withoutAiEdit(body: string, { isAddition, before, after }: AiEdit): string | null {
  if (body === after) return before;
  const added = after.slice(before.trimStart().length);
  const place = isAddition ? body.lastIndexOf(added) : -1;
  return place < 0 ? null : body.slice(0, place) + body.slice(place + added.length);
}
