import { writingDirection } from '@/ui/forms/writingDirection';

/** Elsewhere a copy of the text gives the field its height. Measuring it would lay out all messages at each key. */
export const growsByItself = CSS.supports('field-sizing', 'content');

export function FieldMirror({ text }: { text: string }) {
  if (growsByItself) return null;
  return (
    <div aria-hidden="true" dir={writingDirection(text)} className="composer-mirror">
      {`${text}\u200b`}
    </div>
  );
}
