/*
 * Flattens a collection into rows with the same listing that the form uses, nested entries
 * included, and draws them without any means of editing. Each row is indented by the length of its
 * path.
 */
import type { LosslessValue } from '../../../../../shared/values';
import { listFormRows } from '../formRows';
import { KeyView } from '../rows/KeyView';
import { keyColumn } from '../rows/keyColumn';
import { ValueView } from '../rows/ValueView';
import { collectionOf } from '../values/collections';

/**
 * Counts rows at every depth: of 250 rows, 100 are drawn and the last line reads "and 150 more".
 */
const MAX_ROWS = 100;
const KEY_WIDTH = 170;

/** What an object or a list holds, to be looked at. */
export function ValuePreview({ value }: { value: LosslessValue }) {
  // A value that is no collection gives no rows, and reads "No entries" like an empty one.
  const collection = collectionOf(value);
  const rows = collection ? listFormRows(collection) : [];
  if (rows.length === 0) return <p className="py-1.5 text-faint">No entries</p>;
  return (
    <div className="max-h-60 overflow-auto pl-1">
      {rows.slice(0, MAX_ROWS).map(({ id, path, value }) => (
        <div key={id} className="flex items-start">
          <div {...keyColumn(path.length, KEY_WIDTH)}>
            <KeyView path={path} />
          </div>
          <div className="flex min-h-7 min-w-0 flex-1 items-center gap-2">
            <ValueView value={value} />
          </div>
        </div>
      ))}
      {rows.length > MAX_ROWS && <p className="py-1 text-faint">{`and ${rows.length - MAX_ROWS} more`}</p>}
    </div>
  );
}
