/*
 * Renders grids of up to 100,000 rows and 200 columns, drives them with clicks, keys, scrolling
 * and changed rows, and then reads the focus, the drawn cells and the calls of the owner's
 * functions. A cell's text is `row:column`, made of the row's value and the column's own number,
 * so it tells what a cell holds and not where it stands. Where time matters, a test fakes
 * `performance` alone and moves it on by hand. The two tables at the end need no grid and check
 * the functions for keys and popups with plain numbers.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { createRef } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pretendGridSize } from '../../../../test/support/gridLayout';
import { DataGrid, type DataGridProps, type GridHandle } from './DataGrid';
import { cellAfterKey } from './gridKeys';
import { placePopup } from './placePopup';

const COLUMNS = Array.from({ length: 200 }, (_, column) => ({
  key: `c${column}`,
  name: `Column ${column}`,
  width: 100,
  isSortable: true,
  renderCell: (row: number) => `${row}:${column}`,
}));
/**
 * Each row is its own index here. Tests that add, remove or reorder rows pass short lists instead,
 * where value and index differ.
 */
const ROWS = Array.from({ length: 100_000 }, (_, row) => row);

beforeEach(() => {
  pretendGridSize(500, 260);
  // Sets both offsets and sends the scroll event itself, as a test DOM has no layout to scroll. It
  // takes the form with two numbers, left before top.
  HTMLElement.prototype.scrollTo = function (this: HTMLElement, left, top) {
    Object.assign(this, { scrollLeft: left, scrollTop: top });
    fireEvent.scroll(this);
  } as HTMLElement['scrollTo'];
});

// Faked time and replaced globals would otherwise reach into the next test.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function showGrid(props: Partial<DataGridProps<number>> = {}) {
  render(<DataGrid aria-label="Numbers" columns={COLUMNS} rows={ROWS} selectedRows={new Set()} {...props} />);
  return screen.getByRole('grid');
}
const cells = () => screen.getAllByRole('gridcell');
/**
 * The key of a row is its value as text. Like the rows, the keys are read through `length` and
 * `at`, so no list of texts has to be built.
 */
const keysOf = (rows: number[]) => ({ length: rows.length, at: (index: number) => rows.at(index)?.toString() });

test('only what is in view is drawn, and the cell with the focus', () => {
  const grid = showGrid();
  expect(cells().length).toBeLessThan(100);
  fireEvent.click(screen.getByText('1:2'));
  expect(document.activeElement?.textContent).toBe('1:2');

  grid.scrollTo(10_000, 1_000_000);
  // Rows are 26 high, and 1,000,000 / 26 is about 38,461.5, so row 38462 is near the top. Column
  // 100 begins 10,000 behind the row numbers.
  expect(screen.getByText('38462:100')).toBeTruthy();
  // The active cell is drawn in addition to those in view. If it were not, its element would go
  // and the focus with it.
  expect(document.activeElement?.textContent).toBe('1:2');
  expect(cells().length).toBeLessThan(200);

  fireEvent.keyDown(document.activeElement!, { key: 'ArrowDown' });
  expect(document.activeElement?.textContent).toBe('2:2');
  // Row 2 begins at 3 * 26 = 78, below the header. Scrolled to 52 it stands right under the
  // header, which is 26 high.
  expect(grid.scrollTop).toBe(52);
});

test('a grid that grew while there was little to show has room for what comes later', () => {
  const show = (rows: number, columns: number) => (
    <DataGrid
      aria-label="Numbers"
      columns={COLUMNS.slice(0, columns)}
      rows={ROWS.slice(0, rows)}
      selectedRows={new Set()}
    />
  );
  const { rerender } = render(show(1, 2));
  // The grid is larger from here on, and the scroll event makes it notice. Row 18 ends at 20 * 26
  // = 520, just inside the new height, and column 8 begins at 848 of 1000.
  pretendGridSize(1000, 520);
  fireEvent.scroll(screen.getByRole('grid'));
  rerender(show(19, 9));
  expect(screen.getByText('18:8')).toBeTruthy();
});

test('rows that all go while the grid is scrolled leave the text for none', () => {
  const show = (rows: number[]) => (
    <DataGrid aria-label="Numbers" columns={COLUMNS} rows={rows} emptyText="None left" selectedRows={new Set()} />
  );
  const { rerender } = render(show(ROWS));
  // About 384 rows down. The part in view must shrink with the rows, or the grid would ask for
  // rows that no longer exist.
  screen.getByRole('grid').scrollTo(0, 10_000);
  rerender(show([]));
  expect(screen.queryAllByRole('gridcell')).toEqual([]);
  expect(screen.getByText('None left')).toBeTruthy();
});

test('the keyboard goes from a heading to the cell below it', () => {
  const onRowReached = vi.fn();
  const grid = showGrid({ onRowReached });
  // Five pixels of row 1000 are hidden under the header. 26,005 / 26 rounded up gives 1001, the
  // first row that is wholly in view.
  grid.scrollTo(0, 1000 * 26 + 5);
  const heading = screen.getByRole('button', { name: 'Column 2' });
  // The focus on the heading makes its column the active one. `act` lets that state settle before
  // the key arrives.
  act(() => heading.focus());
  fireEvent.keyDown(heading, { key: 'ArrowDown' });
  expect(document.activeElement?.textContent).toBe('1001:2');
  expect(onRowReached).toHaveBeenCalledWith(1001, expect.anything());
});

test('the keyboard reaches the far corner, and the rows in between are reported', () => {
  const onRowReached = vi.fn();
  showGrid({ onRowReached });
  fireEvent.keyDown(cells()[0]!, { key: 'End', ctrlKey: true });
  expect(document.activeElement?.textContent).toBe('99999:199');
  expect(onRowReached).toHaveBeenCalledWith(99_999, expect.anything());
});

test('the keyboard goes on from the cell whose menu was opened', () => {
  showGrid();
  fireEvent.contextMenu(screen.getByText('3:2'));
  fireEvent.keyDown(document.activeElement!, { key: 'ArrowDown' });
  expect(document.activeElement?.textContent).toBe('4:2');
});

test('the keyboard goes on from its row when others come before it', () => {
  // Faking `performance` alone leaves the timers of React and the testing library as they are.
  vi.useFakeTimers({ toFake: ['performance'] });
  const [onKeyDown, onRowReached] = [vi.fn(), vi.fn()];
  const props = { 'aria-label': 'Numbers', columns: COLUMNS, selectedRows: new Set<number>(), onKeyDown, onRowReached };
  // By default a missing row counts as gone without the user's doing, so Enter must first show
  // which row has come there.
  const show = (rows: number[], isRowRemoved = () => false) => (
    <DataGrid {...props} rows={rows} rowKeys={keysOf(rows)} isRowRemoved={isRowRemoved} />
  );
  const pressEnter = () => fireEvent.keyDown(document.activeElement!, { key: 'Enter' });
  const { rerender } = render(show([1, 2, 3]));
  fireEvent.click(screen.getByText('2:1'));
  // The click was on row 2 at index 1. Two rows come before it, and its key leads the keyboard to
  // index 3.
  rerender(show([8, 9, 1, 2, 3]));
  expect(document.activeElement?.textContent).toBe('2:1');
  // Its row is gone.
  rerender(show([8, 9, 1, 3]));
  expect(document.activeElement?.textContent).toBe('3:1');
  pressEnter();
  // What follows at once is meant for the editor that did not open.
  pressEnter();
  expect(onKeyDown).not.toHaveBeenCalled();
  // The number is an index: row 3 now stands at 3. The second Enter is swallowed without another
  // report.
  expect(onRowReached).toHaveBeenCalledExactlyOnceWith(3, expect.anything());
  vi.advanceTimersByTime(500);
  pressEnter();
  expect(onKeyDown).toHaveBeenCalledOnce();
  // The user knows of it.
  rerender(show([8, 9, 1, 7], () => true));
  pressEnter();
  expect(onKeyDown).toHaveBeenCalledTimes(2);
});

test('a click opens nothing where another row was just now, and selects at once', () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const calls: string[] = [];
  const props = {
    'aria-label': 'Numbers',
    columns: COLUMNS,
    selectedRows: new Set<number>(),
    onCellClick: ({ row }: { row: number }) => calls.push(`click ${row}`),
    onCellDoubleClick: ({ row }: { row: number }) => calls.push(`double click ${row}`),
    onRowReached: (rowIndex: number) => calls.push(`reach ${rowIndex}`),
  };
  const handle = createRef<GridHandle>();
  const show = (rows: number[]) => <DataGrid {...props} ref={handle} rows={rows} rowKeys={keysOf(rows)} />;
  // Presses and clicks carry a `detail` above 0, as from a real mouse. The grid takes a click with
  // 0 as made by the keyboard and would not hold it back. The list of calls is emptied first, so
  // each result covers one double click.
  const click = (text: string, keys = {}) => {
    calls.length = 0;
    fireEvent.mouseDown(screen.getByText(text), { detail: 1, ...keys });
    fireEvent.click(screen.getByText(text), { detail: 1, ...keys });
    fireEvent.doubleClick(screen.getByText(text), { detail: 2, ...keys });
    return calls;
  };
  const { rerender } = render(show([1, 2, 3]));
  // Row 9 pushes row 2 to index 2, where row 3 was. Index 0 keeps its row, and index 3 is new.
  rerender(show([1, 9, 2, 3]));
  expect(click('1:1')).toEqual(['click 1', 'double click 1']);
  // The click only reports the row, and the double click after it does nothing.
  expect(click('2:1')).toEqual(['reach 2']);
  expect(click('2:1', { ctrlKey: true })).toContain('click 2');
  // Nothing was there before.
  expect(click('3:1')).toContain('click 3');
  vi.advanceTimersByTime(400);
  // A row added at the end must not renew the wait for index 2: 400 and 100 together make the 500
  // that are needed.
  rerender(show([1, 9, 2, 3, 4]));
  vi.advanceTimersByTime(100);
  expect(click('2:1')).toContain('click 2');

  // The user has given the item another key.
  rerender(show([1, 90, 2, 3, 4]));
  // Row 90 has just replaced row 9 at index 1. Focusing it by its key accepts it, so the click
  // that follows counts at once.
  act(() => handle.current!.focusCell({ rowIndex: 1, columnIndex: 1 }, '90'));
  expect(click('90:1')).toContain('click 90');
});

test('a click opens nothing in a grid that has just moved, unless it is back in its place', () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const observers: (() => void)[] = [];
  // Collects the callbacks of the observers, so that the test can say itself when the grid has to
  // look at its place again.
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(report: () => void) {
        observers.push(report);
      }
      observe() {}
      disconnect() {}
    },
  );
  const onCellClick = vi.fn();
  const grid = showGrid({ onCellClick });
  const isOpenedAt = (top: number) => {
    grid.getBoundingClientRect = () => new DOMRect(0, top, 500, 260);
    act(() => observers.forEach(report => void report()));
    onCellClick.mockClear();
    fireEvent.click(screen.getByText('1:1'), { detail: 1 });
    return onCellClick.mock.calls.length > 0;
  };
  // The place at 87 is the settled one, so a return to it counts at once, while 121 is refused
  // both times. After 500 at 121, that is the settled place, and 87 is refused.
  expect([87, 121, 87, 121].map(isOpenedAt)).toEqual([true, false, true, false]);
  vi.advanceTimersByTime(500);
  expect([121, 87].map(isOpenedAt)).toEqual([true, false]);
});

test('a click counts only for the row that was pressed, wherever that has gone', () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const onCellClick = vi.fn();
  const onCellDoubleClick = vi.fn();
  const draw = (rows: number[]) => (
    <DataGrid
      aria-label="Numbers"
      columns={COLUMNS}
      rows={rows}
      rowKeys={keysOf(rows)}
      selectedRows={new Set()}
      onCellClick={onCellClick}
      onCellDoubleClick={onCellDoubleClick}
    />
  );
  const { rerender } = render(draw([1, 2, 3]));
  // Looks the first cell up anew at each call, since its row changes between the events.
  const cell = () => screen.getAllByRole('gridcell')[0]!;
  fireEvent.mouseDown(cell(), { detail: 1 });
  // Row 1 was pressed, but row 2 lies under the pointer when the click arrives.
  rerender(draw([2, 3]));
  fireEvent.click(cell(), { detail: 1 });
  expect(onCellClick).not.toHaveBeenCalled();
  vi.advanceTimersByTime(500);
  fireEvent.mouseDown(cell(), { detail: 1 });
  fireEvent.click(cell(), { detail: 1 });
  expect(onCellClick).toHaveBeenCalledOnce();

  const pressAgain = () => {
    fireEvent.mouseDown(cell(), { detail: 2 });
    fireEvent.click(cell(), { detail: 2 });
    fireEvent.doubleClick(cell(), { detail: 2 });
  };
  // The second press on the same row adds a click and a double click. After row 3 has taken the
  // place, the same events add nothing.
  pressAgain();
  expect([onCellClick.mock.calls.length, onCellDoubleClick.mock.calls.length]).toEqual([2, 1]);
  rerender(draw([3]));
  pressAgain();
  expect([onCellClick.mock.calls.length, onCellDoubleClick.mock.calls.length]).toEqual([2, 1]);
});

test('the keyboard comes back to its row after a heading has sorted the rows', () => {
  const show = (rows: number[]) => (
    <DataGrid aria-label="Numbers" columns={COLUMNS} rows={rows} rowKeys={keysOf(rows)} selectedRows={new Set()} />
  );
  const { rerender } = render(show([1, 2, 3]));
  fireEvent.click(screen.getByText('1:1'));
  act(() => screen.getByRole('button', { name: 'Column 2' }).focus());
  rerender(show([3, 2, 1]));
  // The focus is still on the heading, so the cell is found by its tab stop. Its row comes from
  // the click and its column from the heading.
  expect(cells().find(({ tabIndex }) => tabIndex === 0)?.textContent).toBe('1:2');
});

test('Enter shows a cell that is out of view before it opens one', () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const onKeyDown = vi.fn();
  const grid = showGrid({ onKeyDown });
  const press = (key: string) => fireEvent.keyDown(document.activeElement!, { key });
  fireEvent.click(screen.getByText('3:1'));
  // Leaves the cell once downwards and once to the right. Either way the first Enter only brings
  // it back into view, and one after 500 reaches the owner.
  for (const leave of [() => grid.scrollTo(0, 5000), () => grid.scrollTo(5000, 0)]) {
    onKeyDown.mockClear();
    leave();
    press('Enter');
    expect(onKeyDown).not.toHaveBeenCalled();
    expect([grid.scrollLeft < 200, grid.scrollTop < 200]).toEqual([true, true]);
    vi.advanceTimersByTime(500);
    press('Enter');
    expect(onKeyDown).toHaveBeenCalledOnce();
  }
  // What follows a jump is meant for the row that was expected there.
  onKeyDown.mockClear();
  grid.scrollTo(0, 5000);
  press('ArrowDown');
  press('Enter');
  // The arrow key is passed on and moves the keyboard, but as it started out of view, the Enter
  // right behind it is held back.
  expect(onKeyDown.mock.calls.map(([{ key }]) => key)).toEqual(['ArrowDown']);
});

test('the focus comes back to the row that had it, also when another one has taken its place', () => {
  const show = (rows: number[]) => (
    <DataGrid aria-label="Numbers" columns={COLUMNS} rows={rows} rowKeys={keysOf(rows)} selectedRows={new Set()} />
  );
  const { rerender } = render(show([1, 2, 3]));
  fireEvent.click(screen.getByText('2:1'));
  const place = document.activeElement as HTMLElement;
  act(() => place.blur());
  rerender(show([9, 1, 2, 3]));
  // Rows are drawn by index, so this element now holds row 1. The grid sends the focus on to row
  // 2, which had it before.
  act(() => place.focus());
  expect(document.activeElement?.textContent).toBe('2:1');
});

test('the next row is the one below the row that is gone, whatever else went with it', () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const show = (rows: number[]) => (
    <DataGrid aria-label="Numbers" columns={COLUMNS} rows={rows} rowKeys={keysOf(rows)} selectedRows={new Set()} />
  );
  const { rerender } = render(show([1, 2, 3, 4, 5, 6, 7, 8, 9]));
  fireEvent.click(screen.getByText('4:1'));
  rerender(show([1, 3, 6, 7, 8, 9]));
  const goDown = () => {
    fireEvent.keyDown(document.activeElement!, { key: 'ArrowDown' });
    return document.activeElement?.textContent;
  };
  // Row 6 has come to the keyboard when 4 is gone, so the first key stays there instead of
  // skipping it. The second moves on to 7.
  expect([goDown(), goDown()]).toEqual(['6:1', '7:1']);
  // After a while the user has seen where the keyboard is.
  rerender(show([1, 3, 6, 8, 9]));
  vi.advanceTimersByTime(5000);
  // Row 8 came to the place of 7. Within 5000 the key would have stopped at it; afterwards it goes
  // to the row below.
  expect(goDown()).toBe('9:1');
});

test('a text that was typed on a closed cell is told, and the Enter after it opens nothing', () => {
  const [onKeyDown, onTextLost] = [vi.fn(), vi.fn()];
  showGrid({ onKeyDown, onTextLost });
  fireEvent.click(screen.getByText('1:1'));
  // Counts the Enter keys that got through to the owner; those the grid kept for itself are
  // missing.
  const enters = () => onKeyDown.mock.calls.filter(([{ key }]) => key === 'Enter').length;
  const type = (...keys: string[]) => keys.map(key => fireEvent.keyDown(document.activeElement!, { key }));
  type('T', 'w', 'o', 'Enter');
  expect([enters(), onTextLost.mock.calls.length]).toEqual([0, 1]);
  // The first Enter follows no letters and gets through. A single x is enough for the next one to
  // be told as lost. The arrow after "on" is told too but still moves, so the last Enter gets
  // through: two passed, three told.
  type('Enter', 'x', 'Enter', 'o', 'n', 'ArrowDown', 'Enter');
  expect([enters(), onTextLost.mock.calls.length]).toEqual([2, 3]);
  // Control alone does not forget the letter, so Backspace still takes back a text and is told.
  // Pasting is told even with no letter before it.
  type('o', 'Control');
  for (const key of ['Backspace', 'v']) fireEvent.keyDown(document.activeElement!, { key, ctrlKey: true });
  expect(onTextLost).toHaveBeenCalledTimes(5);
  expect(onKeyDown.mock.calls.some(([{ key }]) => key === 'Backspace')).toBe(false);
});

test('the keyboard stays with its column when another one comes before it', () => {
  const show = (columns: typeof COLUMNS) => (
    <DataGrid aria-label="Numbers" columns={columns} rows={ROWS} selectedRows={new Set()} />
  );
  const { rerender } = render(show(COLUMNS.slice(1, 4)));
  fireEvent.click(screen.getByText('1:2'));
  // Column 2 moves from index 1 to 2. A keyboard that kept its index would now be on column 1.
  rerender(show(COLUMNS.slice(0, 4)));
  expect(cells().find(({ tabIndex }) => tabIndex === 0)?.textContent).toBe('1:2');
});

test('a heading that was pressed keeps the focus while the grid is scrolled away from it', () => {
  const grid = showGrid();
  const heading = screen.getByRole('button', { name: 'Column 2' });
  act(() => heading.focus());
  // The heading is far out of view but still drawn, because its focus made column 2 the active
  // one.
  grid.scrollTo(10_000, 0);
  expect(document.activeElement).toBe(heading);
});

test('a heading sorts up, down and not at all, and says what there is to know of the order', () => {
  const titles: string[] = [];
  const onSortChange = vi.fn();
  const { rerender } = render(<div />);
  // The order belongs to the owner, so a click changes nothing by itself and each state is passed
  // in by hand. The three clicks report the state that follows each.
  for (const sort of [
    undefined,
    { columnKey: 'c1', direction: 'ASC' },
    { columnKey: 'c1', direction: 'DESC' },
  ] as const) {
    rerender(
      <DataGrid
        aria-label="Numbers"
        columns={COLUMNS}
        rows={ROWS}
        selectedRows={new Set()}
        sortHint="as it was read"
        {...{ sort, onSortChange }}
      />,
    );
    const heading = screen.getByRole('button', { name: 'Column 1' });
    titles.push(heading.title);
    fireEvent.click(heading);
  }
  expect(onSortChange.mock.calls.flat()).toEqual([
    { columnKey: 'c1', direction: 'ASC' },
    { columnKey: 'c1', direction: 'DESC' },
    undefined,
  ]);
  expect(titles).toEqual(['Column 1', 'Column 1: as it was read', 'Column 1: as it was read']);
});

// All start at row 5, column 2 of a grid with 10 rows and 4 columns. A page of 8 would lead to row
// 13 and stops at the last one, 9.
test.each([
  { press: { key: 'ArrowUp' }, leadsTo: [4, 2] },
  { press: { key: 'PageDown' }, leadsTo: [9, 2] },
  { press: { key: 'Home' }, leadsTo: [5, 0] },
  { press: { key: 'End', metaKey: true }, leadsTo: [9, 3] },
  { press: { key: 'ArrowRight', ctrlKey: true }, leadsTo: [5, 3] },
  // These belong to the tabs of the window and to the browser.
  { press: { key: 'PageDown', ctrlKey: true }, leadsTo: undefined },
  { press: { key: 'ArrowLeft', altKey: true }, leadsTo: undefined },
])('$press leads to $leadsTo', ({ press, leadsTo }) => {
  const keys = { ctrlKey: false, metaKey: false, altKey: false, ...press };
  const next = cellAfterKey(keys, { rowIndex: 5, columnIndex: 2 }, { rowCount: 10, columnCount: 4, pageSize: 8 });
  expect(next && [next.rowIndex, next.columnIndex]).toEqual(leadsTo);
});

/**
 * The visible part reaches from 1000 to 1400 downwards and from 300 to 900 across.
 */
const view = { top: 1000, left: 300, height: 400, width: 600 };
const size = { height: 120, width: 340 };
// Row 45 ends at 47 * 26 = 1222, where the popup begins. Below row 51 it would reach 1378 + 120 =
// 1498, so it stands above, at 1352 - 120 = 1232. At the right edge, 900 - 340 leaves 560, less a
// gap of 8. A frozen column counts from the visible edge: 300 + 48.
test.each([
  { cell: 'in the middle', rowIndex: 45, left: 400, isFrozen: false, place: { left: 400, top: 1222 } },
  { cell: 'at the lower edge', rowIndex: 51, left: 400, isFrozen: false, place: { left: 400, top: 1232 } },
  { cell: 'at the right edge', rowIndex: 45, left: 850, isFrozen: false, place: { left: 552, top: 1222 } },
  { cell: 'in a frozen column', rowIndex: 45, left: 48, isFrozen: true, place: { left: 348, top: 1222 } },
])('a popup stays in view for a cell $cell', ({ rowIndex, left, isFrozen, place }) => {
  expect(placePopup(view, size, { column: { left }, isFrozen, rowIndex })).toEqual(place);
});
