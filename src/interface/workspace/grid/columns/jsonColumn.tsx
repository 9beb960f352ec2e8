/*
 * Builds a read-only column whose cells look up one path in their row and draw the value as a
 * single line, or as "-" where that line is empty.
 */
import { formatJsonPath } from '../../../../shared/text/documentPath';
import { displayValue, type ItemPath, valueAtPath } from '../../../../shared/values';
import { valueLook } from '../cells/cellLook';
import { describeValue, lineOf } from '../cells/describeValue';
import type { ItemColumn } from './ItemColumn';

const WIDTH = 240;

/** Shows what lies at one path of every item. */
export function jsonColumn(path: ItemPath, position: number): ItemColumn {
  // The key follows the position: once the first of two columns is removed, the second goes from
  // `__json_path_1` to `__json_path_0`.
  return {
    key: `__json_path_${position}`,
    name: formatJsonPath(path),
    path,
    isAttribute: false,
    isEditable: false,
    width: WIDTH,
    renderCell(row) {
      const value = valueAtPath(row, path);
      return (
        <button type="button" tabIndex={-1} className={`${valueLook} ${describeValue(value).className}`}>
          {lineOf(displayValue(value)) || '-'}
        </button>
      );
    },
  };
}
