import Clock from 'lucide-react/icons/clock';
import Pause from 'lucide-react/icons/pause';
import { Button, renderIcon, Tooltip } from '../../../ui';

interface AutoRefreshToggleProps {
  isOn: boolean;
  isCounting: boolean;
  secondsLeft: number;
  /** In seconds. */
  interval: number;
  /** What holds the refresh up, if it is anything that the user can see. */
  obstacle: string | undefined;
  onToggle: () => void;
}

export function AutoRefreshToggle(props: AutoRefreshToggleProps) {
  const { isOn, isCounting, secondsLeft, onToggle } = props;
  return (
    <Tooltip title={tooltipOf(props)}>
      <Button
        size="xs"
        variant="ghost"
        icon={Clock}
        aria-label="Toggle auto-refresh"
        isPressed={isOn}
        // One width for every number, or its neighbours would move each second.
        className={isOn ? 'min-w-14 px-2 tabular-nums' : 'px-1.5'}
        onClick={onToggle}
      >
        {isOn && (isCounting ? `${secondsLeft}s` : renderIcon(Pause, 'size-3.5'))}
      </Button>
    </Tooltip>
  );
}

function tooltipOf({ isOn, isCounting, secondsLeft, interval, obstacle }: AutoRefreshToggleProps): string {
  if (!isOn) return `Auto-refresh off (every ${interval}s when on)`;
  if (isCounting) return `Auto-refresh on: next refresh in ${secondsLeft}s`;
  return obstacle ? `Auto-refresh paused: ${obstacle}` : 'Auto-refresh paused';
}
