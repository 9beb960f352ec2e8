import type { Icon } from '../../ui';
import { renderIcon } from '../../ui';

interface GridButtonProps {
  icon: Icon;
  label: string;
  id?: string;
  onClick: () => void;
}

/** A small button in a cell or a heading. The grid has hundreds of them, so it is as plain as can be. */
export function GridButton({ icon, label, id, onClick }: GridButtonProps) {
  return (
    <button type="button" id={id} aria-label={label} title={label} className="designer-button" onClick={onClick}>
      {renderIcon(icon, 'size-3')}
    </button>
  );
}
