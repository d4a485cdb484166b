import { isRecord } from '@/lib/isRecord';

const nothing: ReadonlySet<string> = new Set();

/** The same value with other texts, at any depth. The texts and lists of the kept fields stay, and all that is no text. */
export function mapTexts(
  value: unknown,
  change: (text: string) => string,
  kept: ReadonlySet<string> = nothing,
): unknown {
  if (typeof value === 'string') return change(value);
  if (Array.isArray(value)) return value.map((each) => mapTexts(each, change, kept));
  if (!isRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, field]) => [
      name,
      kept.has(name) && !isRecord(field) ? field : mapTexts(field, change, kept),
    ]),
  );
}
