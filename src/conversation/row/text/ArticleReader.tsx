/*
 * Shows one article in a modal, with controls for its look, a list of its headings, copying and
 * sharing. The text is split into title and body, and the body is rendered as Markdown. A hook
 * watches the rendered elements to gather the headings, and measures the scrolling area to tell
 * how much has been read. One ref joins the hook, the scrolling element and the button that leads
 * back to the top.
 */
import { isAbort } from '@/lib/isAbort';
import '@/tools/articles/articleProse.css';
import './articleReader.css';
import { useCallback, useEffect, useRef, useState } from 'react';
import { text } from '@/i18n/text';
import { formatNumber, plural, translate, useLanguage } from '@/i18n/translate';
import { countWords, textDirection } from '@/lib/texts';
import { splitArticle } from '@/tools/articles/articleText';
import { LazyMarkdownReader } from '@/tools/markdown/LazyMarkdownReader';
import { useCopyText } from '@/tools/markdown/useCopyText';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { ProgressBar } from '@/ui/controls/ProgressBar';
import {
  ArrowUpIcon,
  BackIcon,
  BookIcon,
  CheckIcon,
  ClockIcon,
  CopyIcon,
  ListIcon,
  MinusIcon,
  PlusIcon,
  ShareIcon,
  XIcon,
} from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import type { ShownArticle } from './articleReaderStore';
import { readingMinutes } from './describeArticle';

/**
 * Both bounds can be reached, as the buttons are disabled only at the bound itself. From the
 * initial 18 that makes four steps down or eight steps up, in pixels.
 */
const SMALLEST_TEXT = 14;
const LARGEST_TEXT = 26;

/** What the reader's scrolling area tells: its headings, and how far somebody has read. */
function useReadingArea() {
  // The caller must put this ref on the element that scrolls, and `measure` on its scroll event;
  // the effect below searches for the body inside it.
  const area = useRef<HTMLDivElement>(null);
  const [progress, setProgress] = useState(0);
  // These are the elements on the page, not copies: the contents list reads their text and scrolls
  // to them, so they must be gathered anew when the body is replaced.
  const [headings, setHeadings] = useState<HTMLElement[]>([]);

  // Must stay the same function between renders, since the effect depends on it. A new one each
  // time would run the effect again, which sets a new array of headings and so causes the next
  // render, without end.
  const measure = useCallback(() => {
    if (!area.current) return;
    const { scrollTop, scrollHeight, clientHeight } = area.current;
    const length = scrollHeight - clientHeight;
    // Only what exceeds the visible height can be scrolled: with a height of 3000, 1000 of it
    // visible and 500 scrolled, this gives 500 / 2000, or 25. A text that fits entirely counts as
    // read, which also avoids a division by zero. The bounds catch positions beyond the ends, as
    // elastic scrolling can report them.
    setProgress(length > 0 ? Math.min(100, Math.max(0, (scrollTop / length) * 100)) : 100);
  }, []);

  useEffect(() => {
    // This class name ties the hook to the page's markup. If it changes in one place only, no
    // headings are found and nothing is measured before the first scroll.
    const body = area.current?.querySelector('.article-reader-body');
    if (!body) return;
    const collect = () => {
      setHeadings([...body.querySelectorAll<HTMLElement>('h1, h2, h3, h4, h5, h6')]);
      // New content changes the height without any scroll event, so the progress has to be
      // measured here as well.
      measure();
    };
    // An observer reports only what changes after it has started, so what is already there is
    // collected by hand.
    collect();
    // The formatted body may come later than the plain one.
    const observer = new MutationObserver(collect);
    // With `subtree`, elements added or removed deep inside the body count too. Changes of
    // attributes, or of the characters within an existing text node, are not watched.
    observer.observe(body, { childList: true, subtree: true });
    return () => observer.disconnect();
  }, [measure]);

  return { area, headings, progress, measure };
}

/**
 * The preferences live in this component's state, so each mount starts with size 18, serif
 * letters, the theme's tone and the contents closed.
 */
function Page({ content, senderName, date, onClose }: ShownArticle & { onClose: () => void }) {
  const { title, body } = splitArticle(content);
  const [fontSize, setFontSize] = useState(18);
  const [isSerif, setSerif] = useState(true);
  const [isPaper, setPaper] = useState(false);
  const [hasContents, setContents] = useState(false);
  const { area, headings, progress, measure } = useReadingArea();
  const { isCopied, copy } = useCopyText(text('Article copied'), text('Unable to copy article'));
  // Rounded once, so that the words and the bar in the footer agree; 99.5 already shows as 100.
  const read = Math.round(progress);

  async function share() {
    // Where the browser has no Web Share, sharing turns into copying the whole content.
    if (!navigator.share) {
      await copy(content);
      return;
    }
    try {
      await navigator.share({ title, text: content });
    } catch (error) {
      // Dismissing the share dialog rejects the promise with an abort. That is a choice and not a
      // failure, so it passes without a toast.
      if (!isAbort(error)) toast.error('Unable to share article');
    }
  }

  return (
    <div
      className="article-reader-page"
      data-tone={isPaper ? 'paper' : 'theme'}
      data-type={isSerif ? 'serif' : 'sans'}
    >
      <header className="article-reader-bar">
        <Button autoFocus variant="ghost" leftIcon={<BackIcon />} onClick={onClose}>
          {translate('Back to chat')}
        </Button>
        <span className="article-reader-brand">
          <BookIcon size={16} />
          <b>Osmire</b> {translate('Reader')}
        </span>
        <IconButton
          label={translate(isCopied ? 'Article copied' : 'Copy article')}
          onClick={() => copy(content)}
        >
          {isCopied ? <CheckIcon /> : <CopyIcon />}
        </IconButton>
        <IconButton label={translate('Share article')} onClick={share}>
          <ShareIcon />
        </IconButton>
        <IconButton label={translate('Close article')} className="max-sm:hidden" onClick={onClose}>
          <XIcon />
        </IconButton>
      </header>
      <div
        role="toolbar"
        aria-label={translate('Reading preferences')}
        className="article-reader-tools"
      >
        <IconButton
          label={translate('Decrease font size')}
          disabled={fontSize <= SMALLEST_TEXT}
          onClick={() => setFontSize(fontSize - 1)}
        >
          <MinusIcon />
        </IconButton>
        <span className="tabular-nums">{formatNumber(fontSize)}</span>
        <IconButton
          label={translate('Increase font size')}
          disabled={fontSize >= LARGEST_TEXT}
          onClick={() => setFontSize(fontSize + 1)}
        >
          <PlusIcon />
        </IconButton>
        <button
          type="button"
          className="chip"
          aria-pressed={isSerif}
          onClick={() => setSerif(!isSerif)}
        >
          {translate(isSerif ? 'Serif' : 'Sans')}
        </button>
        <button
          type="button"
          className="chip"
          aria-pressed={isPaper}
          onClick={() => setPaper(!isPaper)}
        >
          {translate(isPaper ? 'Theme' : 'Paper')}
        </button>
        {headings.length > 0 && (
          <button
            type="button"
            className="chip article-reader-contents-toggle"
            aria-expanded={hasContents}
            onClick={() => setContents(!hasContents)}
          >
            <ListIcon size={16} />
            {translate('Contents')}
          </button>
        )}
      </div>
      <div className="article-reader-middle">
        {hasContents && (
          <nav aria-label={translate('Article contents')} className="article-reader-contents">
            <h3>{translate('IN THIS ARTICLE')}</h3>
            {headings.map((heading, index) => (
              <button
                // biome-ignore lint/suspicious/noArrayIndexKey: two headings may read the same
                key={index}
                type="button"
                className="list-row"
                onClick={() => {
                  // React renders this change after the handler has run, so the list is still in
                  // place when the scroll is asked for.
                  setContents(false);
                  // Moving the area fires its scroll event, and the progress follows from there.
                  heading.scrollIntoView({ block: 'start' });
                }}
              >
                <span>{formatNumber(index + 1, { minimumIntegerDigits: 2 })}</span>
                <bdi>{heading.textContent}</bdi>
              </button>
            ))}
          </nav>
        )}
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: keys scroll what has the focus */}
        <div ref={area} tabIndex={0} className="article-reader-area" onScroll={measure}>
          <article dir={textDirection(title + body)} style={{ fontSize }}>
            <header>
              <p className="article-reader-kicker">
                <span>{translate('THE READING ROOM')}</span>
                <span dir="auto">
                  <ClockIcon size={14} />
                  {translate('{0} MIN READ', [readingMinutes(content)])}
                </span>
              </p>
              <h1>{title}</h1>
              <div className="article-reader-byline">
                <span aria-hidden="true">{[...(senderName || 'O')][0]}</span>
                <p>
                  <b>{senderName || translate('Shared on Osmire')}</b>
                  <small dir="auto">
                    {date && `${date} · `}
                    {translate(plural(countWords(content), '{0} word', '{0} words'), [
                      formatNumber(countWords(content)),
                    ])}
                  </small>
                </p>
              </div>
            </header>
            <div className="article-reader-body">
              <LazyMarkdownReader
                content={body}
                className="article-prose"
                allowRemoteImages={false}
              />
            </div>
            <footer>
              <span aria-hidden="true">✦</span>
              <b>{translate('A MOMENT WELL SPENT')}</b>
              <p dir="auto">{translate('Good words stay with you.')}</p>
              <Button variant="secondary" onClick={onClose}>
                {translate('Back to the conversation')}
              </Button>
            </footer>
          </article>
        </div>
      </div>
      <footer className="article-reader-foot">
        <span className="tabular-nums">{translate('{0}% read', [read])}</span>
        <ProgressBar max={100} value={read} aria-label={translate('Reading progress')} />
        <Button
          size="sm"
          variant="ghost"
          leftIcon={<ArrowUpIcon />}
          onClick={() => area.current?.scrollTo({ top: 0 })}
        >
          {translate('Back to top')}
        </Button>
      </footer>
    </div>
  );
}

/**
 * `open` is for the modal alone, and `onClose` serves both the modal and the page's own buttons.
 * The remaining fields are the article, passed on to the page as they are.
 */
interface ArticleReaderProps extends ShownArticle {
  open: boolean;
  onClose: () => void;
}

/** An article on the whole screen. Its preferences last until it is closed. */
export function ArticleReader({ open, onClose, ...article }: ArticleReaderProps) {
  useLanguage();
  return (
    <Modal
      open={open}
      onClose={onClose}
      bare
      ariaLabel={splitArticle(article.content).title}
      className="article-reader"
    >
      <Page {...article} onClose={onClose} />
    </Modal>
  );
}
