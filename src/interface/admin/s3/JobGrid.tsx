/*
 * Draws a list of jobs as a grid with one column per requested field, sized to its longest text.
 * The first column can hold links: the cell only looks like one, and the click or the Enter key is
 * handled by the grid as a whole, which asks linkOf again and runs what it returns.
 */
import { type KeyboardEvent, useMemo } from 'react';
import { type CellPosition, classNames, DataGrid, type GridColumn, PanelFrame } from '../../ui';

/**
 * In pixels, as are the other sizes here. The height of the frame is computed from it, so it has
 * to agree with the rows that DataGrid draws.
 */
const ROW_HEIGHT = 26;
const MAX_ROWS_IN_VIEW = 10;
const ROOM_FOR_SCROLL_BAR = 18;
const [MIN_WIDTH, MAX_WIDTH] = [100, 460];
/**
 * An estimate for one character, which spares measuring the text in the browser.
 */
const LETTER_WIDTH = 7.2;
const NO_ROWS: ReadonlySet<number> = new Set();

export interface JobGridProps<Job extends object> {
  label: string;
  jobs: readonly Job[];
  /**
   * The order counts: only the first column is given linkOf.
   */
  columns: readonly (keyof Job & string)[];
  /** Says for the first cell of a row where it leads, if anywhere. */
  linkOf: (job: Job) => (() => void) | undefined;
}

/** Imports or exports, with the fields that AWS gives them. */
export function JobGrid<Job extends object>({ label, jobs, columns, linkOf }: JobGridProps<Job>) {
  const gridColumns = useMemo(
    () => columns.map((key, index) => columnFor(key, jobs, index === 0 ? linkOf : undefined)),
    [columns, jobs, linkOf],
  );
  const open = (rowIndex: number, columnIndex: number | undefined) => {
    // An index outside the list yields no job and does nothing.
    const job = jobs[rowIndex];
    if (job && columnIndex === 0) linkOf(job)?.();
  };
  function pressKey(event: KeyboardEvent, { rowIndex, columnIndex }: CellPosition): void {
    if (event.key !== 'Enter') return;
    // Otherwise the key also presses the button that has the focus in the new dialog.
    event.preventDefault();
    open(rowIndex, columnIndex);
  }
  // One row more for the header. Three jobs take 4 * 26 + 18 = 122 pixels; from ten jobs on the
  // height stays at 11 * 26 + 18 = 304 and the rest scrolls.
  const rowsInView = Math.min(jobs.length, MAX_ROWS_IN_VIEW) + 1;
  return (
    <PanelFrame className="flex" style={{ height: rowsInView * ROW_HEIGHT + ROOM_FOR_SCROLL_BAR }}>
      <DataGrid
        aria-label={label}
        columns={gridColumns}
        rows={jobs}
        selectedRows={NO_ROWS}
        onCellClick={({ rowIndex, columnIndex }) => open(rowIndex, columnIndex)}
        onKeyDown={pressKey}
      />
    </PanelFrame>
  );
}

function columnFor<Job extends object>(
  key: keyof Job & string,
  jobs: readonly Job[],
  linkOf: JobGridProps<Job>['linkOf'] | undefined,
): GridColumn<Job> {
  // The name of the column counts too, so it also sets the width when there are no jobs.
  const longest = Math.max(key.length, ...jobs.map(job => textOf(job[key]).length));
  return {
    key,
    name: key,
    width: Math.min(MAX_WIDTH, Math.max(MIN_WIDTH, Math.ceil(longest * LETTER_WIDTH) + 24)),
    // A text of 30 characters makes a column of 216 + 24 = 240 pixels. From 61 characters on the
    // limit of 460 applies, and the title shows what is cut off.
    renderCell: job => {
      const text = textOf(job[key]);
      // Asked only to choose the look; the returned function is not run here.
      const isLink = text && linkOf?.(job);
      return (
        <span
          title={text}
          className={classNames(
            'block truncate px-2.5 leading-6',
            isLink && 'cursor-pointer text-accent-soft underline',
          )}
        >
          {text}
        </span>
      );
    },
  };
}

/** Times stand in quotes, as in JSON. */
function textOf(value: unknown): string {
  // A missing field leaves its cell blank, while null is an object to typeof and shows as "null".
  if (value === undefined) return '';
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}
