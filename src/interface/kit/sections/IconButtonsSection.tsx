/*
 * Shows icon buttons in two sizes, utility buttons and tooltips with different delays and
 * placements. A single flag drives the buttons that can be pressed, so a click on one of them
 * redraws the pressed state of the others. The remaining buttons have no click handler and only
 * show their looks.
 */
import CircleHelp from 'lucide-react/icons/circle-question-mark';
import ExternalLink from 'lucide-react/icons/external-link';
import Funnel from 'lucide-react/icons/funnel';
import RefreshCw from 'lucide-react/icons/refresh-cw';
import Settings from 'lucide-react/icons/settings';
import Star from 'lucide-react/icons/star';
import { useState } from 'react';
import { Button, IconButton, Spinner, Tooltip, TooltipTrigger, UtilityButton } from '../../ui';
import { Sample, Section } from '../Sample';

export function IconButtonsSection() {
  // The two filter buttons show this flag and the star shows its opposite. At first the filters
  // are pressed and the star is not; one click on any of the three turns that round, so both looks
  // stay in view.
  const [isOn, setOn] = useState(true);
  // An icon is given either as a component, such as RefreshCw, or as a finished element, such as
  // the spinner. The last tooltip hangs on a TooltipTrigger with an aria-label, because the icon
  // inside has no text that could name it.
  return (
    <Section title="Icon buttons and tooltips">
      <Sample name="in a bar, xs">
        <IconButton icon={RefreshCw} label="Refetch table data" size="xs" />
        <IconButton icon={Funnel} label="Toggle filters" size="xs" isPressed={isOn} onClick={() => setOn(!isOn)} />
        <IconButton icon={Star} label="Favourite" size="xs" isPressed={!isOn} onClick={() => setOn(!isOn)} />
        <IconButton icon={Settings} label="Settings" size="xs" isDisabled />
        <IconButton icon={<Spinner />} label="Refreshing" size="xs" aria-busy />
        <IconButton icon={Settings} label="Settings" variant="secondary" size="xs" tooltipPlacement="right" />
      </Sample>
      <Sample name="sm">
        <IconButton icon={RefreshCw} label="Reload" tooltip="Reload profiles" tooltipPlacement="bottom" />
        <IconButton icon={Funnel} label="Filters" isPressed={isOn} onClick={() => setOn(!isOn)} />
        <UtilityButton icon={Settings} tooltip="Settings" />
        <UtilityButton icon={Settings} tooltip="Settings" isDisabled />
        <UtilityButton icon={ExternalLink} tooltip="Documentation" color="tertiary" href="#documentation" />
      </Sample>
      <Sample name="tooltips">
        <Tooltip title="Save all changes" description="Sends 3 updates, one after another." delay={0}>
          <Button size="xs">At once</Button>
        </Tooltip>
        <Tooltip title="After a second" placement="bottom">
          <Button size="xs">With the delay</Button>
        </Tooltip>
        <Tooltip
          title="Why a Scan?"
          description="No index of this table begins with the attribute of your filter, so every item has to be read."
        >
          <TooltipTrigger aria-label="Why a Scan?">
            <CircleHelp className="size-4" />
          </TooltipTrigger>
        </Tooltip>
      </Sample>
    </Section>
  );
}
