import { translate } from '@/i18n/translate';

/** How long the two lines of each row are, in percent. */
const lines = [
  [34, 78],
  [48, 62],
  [26, 84],
  [40, 55],
  [30, 72],
  [44, 66],
  [36, 80],
] as const;

/** Of the measures of the rows, so that nothing jumps when they come. */
export function RowPlaceholders() {
  return (
    <div role="status" aria-label={translate('Loading')}>
      {lines.map(([name, text]) => (
        <div key={name} className="row-placeholder" aria-hidden="true">
          <span className="skeleton" />
          <span>
            <span className="skeleton" style={{ inlineSize: `${name}%` }} />
            <span className="skeleton" style={{ inlineSize: `${text}%` }} />
          </span>
        </div>
      ))}
    </div>
  );
}
