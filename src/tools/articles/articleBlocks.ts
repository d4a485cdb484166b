/*
 * Defines what an article is inside the editor, a title and a list of blocks, and makes new blocks
 * and tasks. The Markdown reader builds on newBlock and newTask, while startBlock adds sample
 * content for blocks put in by hand.
 */
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';

export interface ArticleChecklistItem {
  id: string;
  text: string;
  checked: boolean;
}

/** A row may have fewer or more cells than there are headers. */
export interface ArticleTable {
  headers: string[];
  rows: string[][];
}

type TextBlockType = 'paragraph' | 'h1' | 'h2' | 'h3' | 'quote';
export type ArticleBlockType = TextBlockType | 'code' | 'divider' | 'checklist' | 'table';

export interface ArticleBlock {
  /** Tells blocks apart inside the editor and is never written out. */
  id: string;
  /**
   * Decides which of the fields below count: codeLang goes with code, checklist with checklist and
   * table with table. The writer leaves out content for those last two and for a divider.
   */
  type: ArticleBlockType;
  content: string;
  codeLang?: string;
  checklist?: ArticleChecklistItem[];
  table?: ArticleTable;
}

export interface ArticleDocument {
  title: string;
  blocks: ArticleBlock[];
}

export const ARTICLE_CODE_LANGUAGES = [
  ['typescript', 'TypeScript'],
  ['javascript', 'JavaScript'],
  ['python', 'Python'],
  ['dart', 'Dart'],
  ['html', 'HTML'],
  ['css', 'CSS'],
  ['json', 'JSON'],
  ['sql', 'SQL'],
  ['bash', 'Bash'],
  ['rust', 'Rust'],
  ['go', 'Go'],
] as const;

const newBlockId = () => Math.random().toString(36).slice(2, 9);

export const newTask = (task = '', checked = false): ArticleChecklistItem => ({
  id: newBlockId(),
  text: task,
  checked,
});

/**
 * Sets none of the optional fields; whoever makes a code, checklist or table block adds them to
 * the result.
 */
export function newBlock(type: ArticleBlockType, content = ''): ArticleBlock {
  return { id: newBlockId(), type, content };
}

/** A new block as the editor adds it, with something to start from. */
export function startBlock(type: ArticleBlockType): ArticleBlock {
  const block = newBlock(type);
  switch (type) {
    case 'table':
      return {
        ...block,
        table: { headers: ['', '', ''], rows: [1, 2].map(() => ['', '', '']) },
      };
    case 'checklist':
      return {
        ...block,
        checklist: [
          newTask(translate('Review live article alignment'), true),
          newTask(translate('Test Excel-like table cell editing')),
        ],
      };
    case 'code':
      return {
        ...block,
        codeLang: 'typescript',
        content: '// Write code in-place\nconsole.log("Live Document");',
      };
    default:
      return block;
  }
}

/**
 * Stand in for a table whose single header is empty; readTable translates them when it reads.
 */
export const defaultHeaders = [text('Column 1'), text('Column 2')];
