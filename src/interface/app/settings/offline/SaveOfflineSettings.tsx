import { useContext } from 'react';
import { notifySuccess } from '../../../state/Notifications';
import { TabsContext } from '../../../state/tabs';
import { Button } from '../../../ui';

/** Looks for local databases anew. The settings themselves are stored with every edit. */
export function SaveOfflineSettings() {
  const { dispatch } = useContext(TabsContext.storeContext);
  function save(): void {
    notifySuccess('Settings saved');
    dispatch({ type: 'PROFILES_REQUEST' });
  }
  return (
    <div className="border-line border-t py-4">
      <Button variant="accent" onClick={save}>
        Save settings
      </Button>
    </div>
  );
}
