import Save from 'lucide-react/icons/save';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import X from 'lucide-react/icons/x';
import { Badge, Button } from '../../ui';
import { countOf } from '../countOf';
import type { PendingChanges as Changes } from './usePendingChanges';

export function PendingChanges({ count, isSaving, save, discard }: Changes) {
  return (
    <>
      <Badge tone="warning" icon={TriangleAlert} className="normal-case tracking-normal">
        {countOf(count, 'unsaved change')}
      </Badge>
      <Button variant="accent" size="xs" icon={Save} isLoading={isSaving} onClick={save}>
        Save Changes
      </Button>
      <Button size="xs" icon={X} isDisabled={isSaving} onClick={discard}>
        Discard All
      </Button>
      <span aria-hidden className="mx-1 h-4 w-px bg-line-strong" />
    </>
  );
}
