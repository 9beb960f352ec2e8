/*
 * Shows how many changes wait, with buttons that save or discard them. It holds no state: numbers,
 * texts and callbacks come from usePendingChanges, and TableActions mounts it only while the count
 * is above 0. Below a width of 900px the badge shrinks to the number and the buttons to less text,
 * while their aria-labels keep the full names.
 */
import Save from 'lucide-react/icons/save';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import X from 'lucide-react/icons/x';
import { countOf, formatCount } from '../../../shared/text/countOf';
import { Badge, Button } from '../../ui';
import type { PendingChanges as Changes } from './usePendingChanges';

/**
 * isSaving disables the discard button only. The UI/DISCARD_CHANGES command reaches discard
 * without it, which is why discard checks for a running save itself.
 */
export function PendingChanges({ count, items, isSaving, save, discard }: Changes) {
  return (
    <>
      {/* In a small window the texts give way to the name of the table. */}
      <Badge
        tone="warning"
        icon={TriangleAlert}
        title={`${countOf(count, 'unsaved change')}\n${items}`}
        className="normal-case tracking-normal"
      >
        <span className="max-[900px]:hidden">{countOf(count, 'unsaved change')}</span>
        <span aria-hidden className="min-[900px]:hidden">
          {formatCount(count)}
        </span>
      </Badge>
      <Button
        variant="accent"
        size="xs"
        icon={Save}
        aria-label="Save Changes"
        // A cell that is being edited is saved as well.
        data-keeps-popup=""
        isLoading={isSaving}
        onClick={save}
      >
        <span>
          Save<span className="max-[900px]:hidden"> Changes</span>
        </span>
      </Button>
      <Button size="xs" icon={X} aria-label="Discard All" title="Discard All" isDisabled={isSaving} onClick={discard}>
        <span className="max-[900px]:hidden">Discard All</span>
      </Button>
      <span aria-hidden className="mx-1 h-4 w-px bg-line-strong" />
    </>
  );
}
