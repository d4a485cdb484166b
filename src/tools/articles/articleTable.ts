/*
 * Changes to an article table, each returned as a new table while the given one stays as it was.
 * Rows may differ in length from the headers, so the functions fill gaps with empty cells where
 * they write.
 */
import type { ArticleTable } from './articleBlocks';

/**
 * An index beyond the end removes nothing, so deleteColumn leaves a row alone that is too short to
 * reach the column.
 */
const without = <T>(list: readonly T[], index: number) =>
  list.filter((_, place) => place !== index);

/** A row that is too short gets the cells in between. */
const withCell = (cells: readonly string[], column: number, value: string) =>
  Array.from({ length: Math.max(cells.length, column + 1) }, (_, place) =>
    place === column ? value : (cells[place] ?? ''),
  );

export const setHeader = (table: ArticleTable, column: number, value: string): ArticleTable => ({
  ...table,
  headers: withCell(table.headers, column, value),
});

export const setCell = (
  table: ArticleTable,
  row: number,
  column: number,
  value: string,
): ArticleTable => ({
  ...table,
  rows: table.rows.map((cells, place) => (place === row ? withCell(cells, column, value) : cells)),
});

/**
 * The new row is as long as the headers, even if other rows are longer.
 */
export const addRow = (table: ArticleTable): ArticleTable => ({
  ...table,
  rows: [...table.rows, table.headers.map(() => '')],
});

export const addColumn = ({ headers, rows }: ArticleTable): ArticleTable => ({
  headers: [...headers, ''],
  rows: rows.map((cells) => withCell(cells, headers.length, '')),
});

/**
 * The last row stays: the same table comes back.
 */
export const deleteRow = (table: ArticleTable, row: number): ArticleTable =>
  table.rows.length > 1 ? { ...table, rows: without(table.rows, row) } : table;

export const deleteColumn = (table: ArticleTable, column: number): ArticleTable =>
  table.headers.length > 1
    ? {
        headers: without(table.headers, column),
        rows: table.rows.map((cells) => without(cells, column)),
      }
    : table;
