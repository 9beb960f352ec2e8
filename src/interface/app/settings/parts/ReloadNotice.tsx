import { useContext } from 'react';
import { TabsContext } from '../../../state/tabs';
import { Button } from '../../../ui';

/** Stands under a changed setting that the backend reads when it loads the profiles. */
export function ReloadNotice({ isVisible }: { isVisible: boolean }) {
  const { dispatch } = useContext(TabsContext.storeContext);
  if (!isVisible) return null;
  return (
    <p role="status" className="flex flex-wrap items-center gap-x-2 text-bar text-warn">
      Not in use yet.
      <Button variant="link" className="text-bar" onClick={() => dispatch({ type: 'PROFILES_REQUEST' })}>
        Reload profiles now
      </Button>
    </p>
  );
}
