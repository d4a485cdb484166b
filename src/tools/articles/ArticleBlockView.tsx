/*
 * Draws one block of an article with the fields that suit its type, and the tools to move or
 * delete it. It keeps no state: the block comes in as a prop, and each editor passes up just the
 * fields it changed, for the parent to merge. The tools are built as one list and drawn twice, as
 * a row of buttons and as a menu, of which the width of the screen shows one.
 */
import type { ReactNode } from 'react';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { ArrowDownIcon, ArrowUpIcon, MoreIcon, TrashIcon } from '@/ui/icons';
import { DropdownMenu, type MenuItem } from '@/ui/overlays/DropdownMenu';
import { ArticleTextField } from './ArticleTextField';
import { ARTICLE_CODE_LANGUAGES, type ArticleBlock } from './articleBlocks';
import { ChecklistBlock } from './ChecklistBlock';
import { TableBlock } from './TableBlock';

/**
 * Needs an entry for each type that reaches the default case of `BlockFields`. The texts are
 * translated when they are drawn, not here.
 */
const placeholders = {
  paragraph: text('Write your text here (supports **bold**, *italic*, ||spoiler||)...'),
  h1: text('Heading 1...'),
  h2: text('Heading 2...'),
  h3: text('Heading 3...'),
  quote: text('Type quote or callout text...'),
};

/**
 * Empty text counts as one line, and a line break at the end adds one: 'a\nb\n' gives 3.
 */
const lineCount = (content: string) => content.split('\n').length;

/**
 * Holds the changed fields alone; what is left out stays as it is.
 */
type Change = (fields: Partial<ArticleBlock>) => void;

/**
 * A block without a language shows 'typescript', but nothing is written to it until somebody
 * chooses. A language that is not in the list gets an option of its own, as the select could not
 * show it otherwise. The textarea grows with the code: two lines give 3 rows, five lines give 5.
 */
function CodeEditor({ block, onChange }: { block: ArticleBlock; onChange: Change }) {
  const { content, codeLang } = block;
  return (
    <>
      <div className="article-block-head">
        <span>{translate('Code')}</span>
        <select
          aria-label={translate('Code language')}
          value={codeLang || 'typescript'}
          onChange={({ target }) => onChange({ codeLang: target.value })}
        >
          {codeLang && !ARTICLE_CODE_LANGUAGES.some(([value]) => value === codeLang) && (
            <option value={codeLang}>{codeLang}</option>
          )}
          {ARTICLE_CODE_LANGUAGES.map(([value, name]) => (
            <option key={value} value={value}>
              {name}
            </option>
          ))}
        </select>
      </div>
      <textarea
        dir="ltr"
        className="article-code"
        spellCheck={false}
        autoCapitalize="off"
        rows={Math.max(3, lineCount(content))}
        value={content}
        aria-label={translate('Code')}
        placeholder="// Paste or write code here..."
        onChange={({ target }) => onChange({ content: target.value })}
      />
    </>
  );
}

/**
 * The type decides which fields of the block matter: code, text and headings use `content`, tables
 * and checklists have data of their own.
 */
function BlockFields({ block, onChange }: { block: ArticleBlock; onChange: Change }): ReactNode {
  const { type, content } = block;
  switch (type) {
    case 'divider':
      return <hr />;
    case 'code':
      return <CodeEditor block={block} onChange={onChange} />;
    // The data is optional in the type, so a table block without it draws nothing. The same goes
    // for the checklist below.
    case 'table':
      return (
        block.table && <TableBlock table={block.table} onChange={(table) => onChange({ table })} />
      );
    case 'checklist':
      return (
        block.checklist && (
          <ChecklistBlock
            checklist={block.checklist}
            onChange={(checklist) => onChange({ checklist })}
          />
        )
      );
    // Paragraphs, headings and quotes differ here in class name, placeholder and height. A quote
    // starts with 2 rows whatever its length; a paragraph of four lines gets 4, and one of a
    // single line still 2.
    default:
      return (
        <ArticleTextField
          className={`article-${type}`}
          placeholder={translate(placeholders[type])}
          rows={type === 'quote' ? 2 : Math.max(2, lineCount(content))}
          isOneLine={type !== 'quote' && type !== 'paragraph'}
          value={content}
          onChange={(value) => onChange({ content: value })}
        />
      );
  }
}

/**
 * Both forms are in the page at the same time, and the `sm` classes hide one of them. Labels serve
 * as keys in the row, so no two tools may share one.
 */
function BlockTools({ tools }: { tools: readonly MenuItem[] }) {
  return (
    <>
      <div className="article-block-tools max-sm:hidden">
        {tools.map(({ label, icon, disabled, onSelect }) => (
          <IconButton
            key={label}
            size="sm"
            label={label}
            disabled={disabled === true}
            onClick={onSelect}
          >
            {icon}
          </IconButton>
        ))}
      </div>
      <DropdownMenu
        items={tools}
        trigger={({ ref, toggle, triggerProps }) => (
          <IconButton
            ref={ref}
            label={translate('Block options')}
            className="article-block-tools sm:hidden"
            onClick={toggle}
            {...triggerProps}
          >
            <MoreIcon />
          </IconButton>
        )}
      />
    </>
  );
}

/** One block of an article, with its fields and the tools to move and delete it. */
export function ArticleBlockView({
  block,
  isFirst,
  isLast,
  onChange,
  onMove,
  onDelete,
}: {
  /**
   * Its id is written to `data-block`, by which the editor finds a block it has just added in
   * order to scroll to it and focus it.
   */
  block: ArticleBlock;
  /**
   * This and `isLast` just disable a button; the editor checks the bounds again when it moves a
   * block.
   */
  isFirst: boolean;
  isLast: boolean;
  onChange: Change;
  /**
   * -1 moves the block towards the start of the article, 1 towards the end.
   */
  onMove: (step: 1 | -1) => void;
  onDelete: () => void;
}) {
  // The editor's formatting looks up the last block by class and tag, so this has to stay a
  // section with the class `article-block`.
  return (
    <section className="article-block" data-block={block.id}>
      <div className="article-block-fields">
        <BlockFields block={block} onChange={onChange} />
      </div>
      <BlockTools
        tools={[
          {
            label: translate('Move up'),
            icon: <ArrowUpIcon />,
            disabled: isFirst,
            onSelect: () => onMove(-1),
          },
          {
            label: translate('Move down'),
            icon: <ArrowDownIcon />,
            disabled: isLast,
            onSelect: () => onMove(1),
          },
          { label: translate('Delete block'), icon: <TrashIcon />, onSelect: onDelete },
        ]}
      />
    </section>
  );
}
