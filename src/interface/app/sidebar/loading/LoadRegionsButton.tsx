import { countOf } from '../../../../shared/text/countOf';
import { Button } from '../../../ui';

export interface LoadRegionsButtonProps {
  /** How many regions wait, and how many are at it. */
  notLoaded: number;
  loading: number;
  title: string;
  onLoad: () => void;
}

/** Lists the tables of every region that waits, and tells how many are still at it. */
export function LoadRegionsButton({ notLoaded, loading, title, onLoad }: LoadRegionsButtonProps) {
  return (
    <Button variant="link" size="xs" title={title} isDisabled={notLoaded === 0} onClick={onLoad}>
      {notLoaded > 0 ? `Load all regions (${notLoaded} not loaded)` : loadingText(loading)}
    </Button>
  );
}

export function loadingText(loading: number): string {
  return `Loading ${countOf(loading, 'region')}…`;
}
