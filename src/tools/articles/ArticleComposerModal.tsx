/*
 * Lets a person write an article in a modal and hands it over as Markdown. One Markdown string is
 * the state behind three views: the block editor and the textarea both change it through write,
 * and the preview reads it. One view is mounted at a time, so coming back to the block editor
 * mounts it anew from the current string. Publishing trims the string, waits for onSendArticle and
 * closes the modal, unless the sending failed or the session ended meanwhile; in those two cases
 * the modal stays open with its text.
 */
import './articleProse.css';
import './articleEditor.css';
import { useState } from 'react';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { currentSession } from '@/session/session';
import { MarkdownReader } from '@/tools/markdown/MarkdownReader';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { writingDirection } from '@/ui/forms/writingDirection';
import { XIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { ArticleBlockEditor } from './ArticleBlockEditor';

type View = 'wysiwyg' | 'raw' | 'preview';

/**
 * Each entry holds the view, the name shown from the sm breakpoint up and the name shown below it,
 * so a narrow screen reads Editor where a wide one reads Write.
 */
const views = [
  ['wysiwyg', text('Write'), text('Editor')],
  ['raw', text('Markdown'), text('Markdown')],
  ['preview', text('Preview'), text('Preview')],
] as const;

interface ArticleComposerModalProps {
  open: boolean;
  onClose: () => void;
  /** Sends the article as an ordinary text message, which may wait for a connection. False when it was not sent. */
  onSendArticle: (markdown: string) => Promise<boolean | 'waits'>;
  /** Gets what is not published yet, and an empty text once it is. */
  onUnsent?: (markdown: string) => void;
}

/** Text and view last as long as this stands in the composer, also while it is closed. */
export function ArticleComposerModal({
  open,
  onClose,
  onSendArticle,
  onUnsent,
}: ArticleComposerModalProps) {
  useLanguage();
  const [markdown, setMarkdown] = useState('');
  const [view, setView] = useState<View>('wysiwyg');
  const [isSending, setSending] = useState(false);

  // Both editing views go through here, so that the state and onUnsent get the same untrimmed text
  // at each change.
  function write(next: string) {
    setMarkdown(next);
    onUnsent?.(next);
  }

  async function publish() {
    // White space alone counts as empty and ends in the error toast, before isSending is set.
    const article = markdown.trim();
    if (!article) {
      toast.error('Please enter article title or content');
      return;
    }
    // Taken before the wait, since another session may be current once the answer is there; the
    // check below has to look at the one the article was sent from.
    const session = currentSession();
    setSending(true);
    // Why a text was not sent is told by who sends it.
    const outcome = await onSendArticle(article).catch(() => false);
    setSending(false);
    // A rejected promise has become false by now, while 'waits' goes on to the closing without the
    // toast. With no session at the start the optional chain gives undefined, which does not stop
    // the closing.
    if (outcome === false || session?.ended.aborted) return;
    onUnsent?.('');
    if (outcome !== 'waits') toast.success('Article published to chat');
    onClose();
  }

  return (
    <Modal
      keepsWords
      open={open}
      onClose={onClose}
      bare
      ariaLabel={translate('New Article')}
      className="article-composer"
    >
      <header className="article-composer-head">
        <IconButton label={translate('Close')} onClick={onClose}>
          <XIcon />
        </IconButton>
        <div className="article-composer-title">
          <h2>{translate('New Article')}</h2>
          <p>{translate('A little space for a bigger story')}</p>
        </div>
        <div role="toolbar" aria-label={translate('View')} className="article-views">
          {views.map(([value, name, shortName]) => (
            <button
              key={value}
              type="button"
              className="chip"
              aria-pressed={view === value}
              onClick={() => setView(value)}
            >
              <span className="max-sm:hidden">{translate(name)}</span>
              <span className="sm:hidden">{translate(shortName)}</span>
            </button>
          ))}
        </div>
        <Button loading={isSending} onClick={publish}>
          {translate('Publish')}
        </Button>
      </header>
      <div className="article-composer-body">
        {view === 'wysiwyg' && <ArticleBlockEditor initialMarkdown={markdown} onChange={write} />}
        {view === 'raw' && (
          <label className="article-raw">
            <b>{translate('Raw Markdown Source')}</b>
            <small>{translate('Supports GFM tables, code blocks, bold, checklists')}</small>
            <textarea
              rows={18}
              value={markdown}
              dir={writingDirection(markdown)}
              placeholder={translate('Type raw markdown here...')}
              onChange={({ target }) => write(target.value)}
            />
          </label>
        )}
        {view === 'preview' && (
          <section className="article-preview">
            <h3>{translate('Your story, ready to read')}</h3>
            {markdown.trim() ? (
              <div className="article-body">
                <MarkdownReader
                  content={markdown}
                  className="article-prose"
                  allowRemoteImages={false}
                />
              </div>
            ) : (
              <p>{translate('No content to preview yet.')}</p>
            )}
          </section>
        )}
      </div>
    </Modal>
  );
}
