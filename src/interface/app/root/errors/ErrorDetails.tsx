import { useContext } from 'react';
import { ErrorModalContext } from '../../../state/errorModal';
import { ErrorDetailsModal } from './ErrorDetailsModal';

/** Shows the failure that a notice was about, when the user asks for it. */
export function ErrorDetails() {
  const { state, dispatch } = useContext(ErrorModalContext);
  return <ErrorDetailsModal {...state} onClose={() => dispatch({ type: 'HIDE_MODAL' })} />;
}
