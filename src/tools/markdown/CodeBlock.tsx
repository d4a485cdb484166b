/*
 * Shows a block of code with its language and a button that copies it. The figure is left-to-right
 * whatever the text around it, and a missing or empty language is shown as "code". `useCopyText`
 * does the copying and tells when to show the check mark.
 */
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { CheckIcon, CopyIcon } from '@/ui/icons';
import { useCopyText } from './useCopyText';

export function CodeBlock({ code, language }: { code: string; language?: string | undefined }) {
  const { isCopied, copy } = useCopyText(
    text('Code copied to clipboard'),
    text('Failed to copy code'),
  );
  return (
    <figure dir="ltr" className="markdown-code">
      <figcaption>
        <span>{language || 'code'}</span>
        <button
          type="button"
          title={translate('Copy code')}
          onClick={(event) => {
            // Keeps the click from also reaching handlers around the block.
            event.stopPropagation();
            copy(code);
          }}
        >
          {isCopied ? <CheckIcon size={14} /> : <CopyIcon size={14} />}
          {translate(isCopied ? 'Copied' : 'Copy')}
        </button>
      </figcaption>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: keys scroll what has the focus */}
      <pre tabIndex={0}>
        <code>{code}</code>
      </pre>
    </figure>
  );
}
