/*
 * Edits an article as a title and a list of blocks, and reports each change to the parent as
 * markdown. The markdown is parsed at the start, and later just when the parent passes a text that
 * was not written here; in between, the blocks in state are what counts. Edits of the title and
 * the blocks meet in `change`, which stores the article and sends its markdown up. The formatting
 * buttons take another way: they work on the text field in the page that had the focus last, with
 * its selection.
 */
import './articleEditor.css';
import { useEffect, useRef, useState } from 'react';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { type MarkdownMarker, toggleMarkdownStyle } from '@/tools/markdown/markdownStyles';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { editFieldText } from '@/ui/forms/editFieldText';
import {
  BoldIcon,
  CodeIcon,
  EyeOffIcon,
  HeadingIcon,
  HighlighterIcon,
  ItalicIcon,
  QuoteIcon,
  StrikethroughIcon,
} from '@/ui/icons';
import { ArticleBlockView } from './ArticleBlockView';
import { ArticleTextField } from './ArticleTextField';
import {
  type ArticleBlock,
  type ArticleBlockType,
  type ArticleDocument,
  newBlock,
  startBlock,
} from './articleBlocks';
import { articleBlocksToMarkdown, markdownToArticleBlocks } from './articleMarkdown';

/**
 * `as const` keeps each marker a literal, as `applyArticleFormatting` demands. Markers are also
 * the React keys, so each may stand here once.
 */
const styles = [
  ['**', text('Bold'), BoldIcon],
  ['*', text('Italic'), ItalicIcon],
  ['~~', text('Strikethrough'), StrikethroughIcon],
  ['==', text('Highlight'), HighlighterIcon],
  ['||', text('Spoiler'), EyeOffIcon],
] as const;

/** Type, label, tooltip, and the icon that stands for the label where there is little room. */
const additions = [
  ['table', text('+ Table'), text('Add Table')],
  ['checklist', text('+ Checklist'), text('Add Checklist')],
  ['h2', text('Heading'), text('Add Heading'), HeadingIcon],
  ['code', text('Code'), text('Add Code'), CodeIcon],
  ['quote', text('Quote'), text('Add Quote'), QuoteIcon],
  ['paragraph', text('Text'), text('Add Paragraph')],
] as const;

/**
 * The row below the blocks. It offers the divider too, which the toolbar does not.
 */
const insertions = [
  ['paragraph', text('Text')],
  ['h2', text('Heading')],
  ['table', text('📊 Table')],
  ['checklist', text('✅ Checklist')],
  ['code', text('💻 Code')],
  ['quote', text('Quote')],
  ['divider', text('Divider')],
] as const;

interface ArticleBlockEditorProps {
  /**
   * More than a starting value: a later text that differs from what was written here replaces all
   * blocks.
   */
  initialMarkdown?: string;
  /**
   * Receives the whole article, not just the part that changed.
   */
  onChange: (markdown: string) => void;
}

/** An article as a title and blocks. Everything it holds is written as markdown. */
export function ArticleBlockEditor({ initialMarkdown = '', onChange }: ArticleBlockEditorProps) {
  useLanguage();
  const [article, setArticle] = useState(() => markdownToArticleBlocks(initialMarkdown));
  // `given` is the prop as last seen, `written` the markdown that the blocks stand for. While the
  // parent has not yet answered an edit, `written` is ahead of `given`.
  const [given, setGiven] = useState(initialMarkdown);
  const [written, setWritten] = useState(initialMarkdown);
  const editor = useRef<HTMLDivElement>(null);
  // The formatted field that had the focus last. It may have left the page since.
  const lastField = useRef<HTMLTextAreaElement>(undefined);
  // The id of a block just inserted, kept until the effect below has found it. As a ref it causes
  // no render of its own.
  const added = useRef<string>(undefined);

  // The parent hands back what was written here: reading it again would lose empty blocks and the caret.
  if (initialMarkdown !== given) {
    // Setting state while rendering makes React render again at once; without this line the
    // condition would stay true and loop. Example: 'a' is edited to 'ab', the parent returns 'ab',
    // which differs from `given` but equals `written`, so the blocks stay.
    setGiven(initialMarkdown);
    if (initialMarkdown !== written) {
      setWritten(initialMarkdown);
      setArticle(markdownToArticleBlocks(initialMarkdown));
    }
  }

  const { title, blocks } = article;

  // A new block may stand far below; whoever added it wants to write in it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the blocks have changed
  useEffect(() => {
    // Typing changes the blocks as well; with no new id the focus stays where it is.
    if (!added.current) return;
    const block = editor.current?.querySelector(`[data-block="${added.current}"]`);
    added.current = undefined;
    block?.scrollIntoView({ block: 'nearest' });
    // Passes over selects and inputs that state a type, such as checkboxes, to reach the first
    // text field. A divider has none and is just scrolled to.
    const field = block?.querySelector<HTMLInputElement | HTMLTextAreaElement>(
      'input:not([type]), textarea',
    );
    // Focusing would scroll on its own and undo the gentle step above.
    field?.focus({ preventScroll: true });
    // Some begin with an example, which gives way to what is typed.
    field?.select();
  }, [blocks]);

  // Starts from the article of this render, so an event should call it once, with all its fields
  // together. `written` and the parent must get the very same text, since the comparison above
  // relies on it.
  function change(fields: Partial<ArticleDocument>) {
    const next = { ...article, ...fields };
    const markdown = articleBlocksToMarkdown(next.title, next.blocks);
    setArticle(next);
    setWritten(markdown);
    onChange(markdown);
  }

  // Other blocks remain the same objects. Fields that are not given keep their values.
  function updateBlock(id: string, fields: Partial<ArticleBlock>) {
    change({ blocks: blocks.map((block) => (block.id === id ? { ...block, ...fields } : block)) });
  }

  // `after` is the index of the block to follow. With three blocks it is 2 by default and the new
  // one lands at index 3; in an empty list it is -1, which gives index 0.
  function insertArticleBlock(type: ArticleBlockType, after = blocks.length - 1) {
    const block = startBlock(type);
    // Has to be set before the change, because the effect that follows the render reads it.
    added.current = block.id;
    change({ blocks: blocks.toSpliced(after + 1, 0, block) });
  }

  function moveBlock(index: number, step: 1 | -1) {
    const block = blocks[index];
    // Stops at both ends: index 0 with step -1 looks up `blocks[-1]`, which is undefined.
    if (!block || !blocks[index + step]) return;
    // The target index counts in the list without the block: moving A down in A, B, C leaves B, C,
    // and A goes in at 1, giving B, A, C.
    change({ blocks: blocks.toSpliced(index, 1).toSpliced(index + step, 0, block) });
  }

  function deleteBlock(id: string) {
    const rest = blocks.filter((block) => block.id !== id);
    // Deleting the last block leaves a fresh paragraph, so that there is still something to write
    // in.
    change({ blocks: rest.length > 0 ? rest : [newBlock('paragraph')] });
  }

  function applyArticleFormatting(marker: MarkdownMarker) {
    const word = translate('text');
    const field = lastField.current;
    if (!field) {
      // No formatted field has had the focus yet, so the last block is taken. `:last-of-type` goes
      // by tag: blocks are sections, and the div behind them does not count. If that block has no
      // formatted field, nothing happens.
      const last = editor.current?.querySelector<HTMLTextAreaElement>(
        '.article-block:last-of-type [data-formatted]',
      );
      if (!last) return;
      // 'Hi' with '**' becomes 'Hi **text**' in English; in an empty field, trimming removes the
      // leading space.
      const formatted = `${last.value} ${marker}${word}${marker}`.trim();
      editFieldText(last, formatted, { start: formatted.length, end: formatted.length });
      return;
    }
    // The block of this field was deleted or replaced in the meantime.
    if (!field.isConnected) return;
    // A field keeps its selection while it has no focus.
    const selection = { start: field.selectionStart, end: field.selectionEnd };
    let { value } = field;
    // With a caret alone, a sample word is put in and selected: 'ab' with the caret at 1 becomes
    // 'atextb', selected from 1 to 5.
    if (selection.start === selection.end) {
      value = value.slice(0, selection.start) + word + value.slice(selection.start);
      selection.end += word.length;
    }
    const styled = toggleMarkdownStyle(value, selection, marker);
    editFieldText(field, styled.text, styled.selection);
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only watches where the caret is
    <div
      ref={editor}
      className="article-editor"
      onFocus={({ target }) => {
        // Focus events bubble in React, so one handler serves all blocks. The textarea of a code
        // block lacks the attribute: focusing it leaves the earlier field as the target.
        if (target instanceof HTMLTextAreaElement && target.matches('[data-formatted]')) {
          lastField.current = target;
        }
      }}
    >
      {/* Pressed with a mouse, the buttons leave the caret where it is. */}
      <div
        role="toolbar"
        aria-label={translate('Formatting')}
        className="article-toolbar"
        onMouseDown={(event) => event.preventDefault()}
      >
        {styles.map(([marker, name, Icon]) => (
          <IconButton
            key={marker}
            label={translate(name)}
            onClick={() => applyArticleFormatting(marker)}
          >
            <Icon />
          </IconButton>
        ))}
        <span className="article-toolbar-line" />
        {additions.map(([type, label, name, Icon]) => (
          <Button
            key={type}
            size="sm"
            variant="ghost"
            title={translate(name)}
            aria-label={translate(name)}
            onClick={() => insertArticleBlock(type)}
          >
            {Icon && <Icon className="sm:hidden" />}
            <span className={Icon && 'max-sm:hidden'}>{translate(label)}</span>
          </Button>
        ))}
      </div>
      <ArticleTextField
        isOneLine
        className="article-title"
        placeholder={translate('Article Title...')}
        value={title}
        onChange={(value) => change({ title: value })}
      />
      {blocks.map((block, index) => (
        <ArticleBlockView
          key={block.id}
          block={block}
          isFirst={index === 0}
          isLast={index === blocks.length - 1}
          onChange={(fields) => updateBlock(block.id, fields)}
          onMove={(step) => moveBlock(index, step)}
          onDelete={() => deleteBlock(block.id)}
        />
      ))}
      <div className="article-insertions">
        <span>{translate('+ Insert:')}</span>
        {insertions.map(([type, name]) => (
          <Button key={type} size="sm" variant="secondary" onClick={() => insertArticleBlock(type)}>
            {translate(name)}
          </Button>
        ))}
      </div>
    </div>
  );
}
