import { writingDirection } from '@/ui/forms/writingDirection';

/** Elsewhere a copy of the text gives the field its height. Measuring it would lay out all messages at each key. */
export const growsByItself = CSS.supports('field-sizing', 'content');

/** Longer texts fill the field: there is no room behind them. */
const GHOST_TEXT_LIMIT = 280;

interface FieldMirrorProps {
  text: string;
  /** How the text could go on. */
  ghost?: string | null;
}

export function FieldMirror({ text, ghost = null }: FieldMirrorProps) {
  const continuation = text.length < GHOST_TEXT_LIMIT ? ghost : null;
  if (growsByItself && continuation === null) return null;
  return (
    <div aria-hidden="true" dir={writingDirection(text)} className="composer-mirror">
      {text}
      {continuation !== null && (
        <span className="composer-ghost">
          {/\s$/.test(text) ? '' : ' '}
          {continuation}
        </span>
      )}
      {'\u200b'}
    </div>
  );
}
