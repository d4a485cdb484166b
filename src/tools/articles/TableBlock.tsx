/*
 * Shows an article table as a grid of text fields, with a line of headers on top and a numbered
 * head before each row. It holds no state: each edit runs the current table through a function of
 * articleTable and passes the resulting table to onChange, and the grid changes when the parent
 * gives that table back. Rows and columns are known by their index alone, so the index a field was
 * drawn with is the place its edit is written to.
 */
import { formatNumber, translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { writingDirection } from '@/ui/forms/writingDirection';
import { XIcon } from '@/ui/icons';
import type { ArticleTable } from './articleBlocks';
import { addColumn, addRow, deleteColumn, deleteRow, setCell, setHeader } from './articleTable';

/**
 * The delete buttons go away with the last row or the last header, which matches deleteRow and
 * deleteColumn, where such a call would give the table back unchanged. A grid therefore keeps at
 * least one of each that it had.
 */
export function TableBlock({
  table,
  onChange,
}: {
  table: ArticleTable;
  onChange: (table: ArticleTable) => void;
}) {
  // The grid is as wide as its widest line. With two headers and a row of three cells it draws
  // three columns: the third header field is empty, shows its placeholder and has no delete
  // button, since index 2 is not below the header count of 2. Typing into that field makes it a
  // real header through setHeader.
  const { headers, rows } = table;
  // What stands beyond the last header in a row written by hand can be seen, and moves under a new column.
  const columns = Array.from(
    { length: Math.max(headers.length, ...rows.map((cells) => cells.length)) },
    (_, column) => column,
  );
  return (
    <>
      <div className="article-block-head">
        <span>{translate('Table Grid (Excel Mode)')}</span>
        <Button
          size="sm"
          variant="ghost"
          title={translate('Add Column')}
          onClick={() => onChange(addColumn(table))}
        >
          {translate('+ Col')}
        </Button>
        <Button
          size="sm"
          variant="ghost"
          title={translate('Add Row')}
          onClick={() => onChange(addRow(table))}
        >
          {translate('+ Row')}
        </Button>
      </div>
      <div className="article-grid">
        <table>
          <thead>
            <tr>
              <th>#</th>
              {columns.map((column) => (
                <th key={column}>
                  <div>
                    <input
                      value={headers[column] ?? ''}
                      dir={writingDirection(headers[column] ?? '')}
                      placeholder={translate('Col {0}', [column + 1])}
                      aria-label={translate('Col {0}', [column + 1])}
                      onChange={({ target }) => onChange(setHeader(table, column, target.value))}
                    />
                    {headers.length > 1 && column < headers.length && (
                      <IconButton
                        size="sm"
                        data-once
                        label={translate('Delete column')}
                        onClick={() => onChange(deleteColumn(table, column))}
                      >
                        <XIcon />
                      </IconButton>
                    )}
                  </div>
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {rows.map((cells, row) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a row has no other name
              <tr key={row}>
                <th>
                  <div>
                    {formatNumber(row + 1)}
                    {rows.length > 1 && (
                      <IconButton
                        size="sm"
                        data-once
                        label={translate('Delete row')}
                        onClick={() => onChange(deleteRow(table, row))}
                      >
                        <XIcon />
                      </IconButton>
                    )}
                  </div>
                </th>
                {columns.map((column) => (
                  <td key={column}>
                    <input
                      value={cells[column] ?? ''}
                      dir={writingDirection(cells[column] ?? '')}
                      placeholder={translate('Type...')}
                      aria-label={translate('Row {0}, column {1}', [row + 1, column + 1])}
                      onChange={({ target }) => onChange(setCell(table, row, column, target.value))}
                    />
                  </td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </>
  );
}
