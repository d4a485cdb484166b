/** Thousands of letters are not kept once more for each of them. */
function markOf(text: string): number {
  let mark = text.length;
  for (let at = 0; at < text.length; at += 1) {
    mark = (Math.imul(mark, 31) + text.charCodeAt(at)) | 0;
  }
  return mark;
}

/**
 * Browsers go on undoing after code has put another text into a field: parts of a message that was sent would get into
 * the next one. This knows which texts have stood there since.
 */
export class FieldHistory {
  private readonly marks = new Set([markOf('')]);

  begin(text: string): void {
    this.marks.clear();
    this.add(text);
  }

  add(text: string): void {
    this.marks.add(markOf(text));
  }

  has(text: string): boolean {
    return this.marks.has(markOf(text));
  }
}
