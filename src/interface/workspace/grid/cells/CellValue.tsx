import { isBinaryTag, type LosslessValue } from '../../../../shared/values';
import { valueLook } from './cellLook';
import { describeValue } from './describeValue';

interface CellValueProps {
  value: LosslessValue | undefined;
  /** Makes the cell a button that edits the attribute of this name. */
  editedName?: string | undefined;
  /** The item may have a value that was not asked for. */
  isUnknown?: boolean;
}

const UNKNOWN = { text: 'not loaded', className: 'text-type-missing italic', title: undefined };

/** One value of an item. */
export function CellValue({ value, editedName, isUnknown = false }: CellValueProps) {
  const { text, className, title } = isUnknown ? UNKNOWN : describeValue(value);
  const look = `${valueLook} ${className}`;
  if (editedName !== undefined) {
    return (
      <button type="button" tabIndex={-1} aria-label={`Edit ${editedName}`} title={title} className={look}>
        {text}
      </button>
    );
  }
  return (
    <span title={title} className={look}>
      {isBinaryTag(value) && (
        <span className="mr-1.5 rounded-[3px] bg-sunken px-1 font-semibold font-ui text-faint text-small">B</span>
      )}
      {text}
    </span>
  );
}
