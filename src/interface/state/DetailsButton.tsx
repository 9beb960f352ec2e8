import { useContext } from 'react';
import { Button, firstClick } from '../ui';
import { ErrorModalContext, type ShowModal } from './errorModal';

/** For a notice: shows what there is to know of it. `details` is asked only then. */
export function DetailsButton({ label, details }: { label: string; details: () => ShowModal }) {
  const { dispatch } = useContext(ErrorModalContext);
  return (
    <Button size="xs" onClick={firstClick(() => dispatch(details()))}>
      {label}
    </Button>
  );
}
