/*
 * Shows a bubble with a title and an optional description beside its trigger. The delays of
 * react-aria are set to 0, and its requests to open or close go to onWish, so that timing is left
 * to useTooltipDelay. That hook answers with two flags: isWanted controls the trigger, isOpen
 * whether the bubble is rendered.
 */
import type { ReactNode } from 'react';
import {
  Tooltip as AriaTooltip,
  type TooltipProps as AriaTooltipProps,
  TooltipTrigger as AriaTooltipTrigger,
} from 'react-aria-components/Tooltip';
import { classNames } from '../classNames';
import { useTooltipDelay } from './useTooltipDelay';

export type TooltipPlacement = NonNullable<AriaTooltipProps['placement']>;

export interface TooltipProps {
  title: ReactNode;
  description?: ReactNode;
  /** The trigger: a button of the kit or a `TooltipTrigger`. */
  children: ReactNode;
  placement?: TooltipPlacement;
  /** Milliseconds from hover to opening. */
  delay?: number;
  /** Pixels between trigger and tooltip. */
  offset?: number;
  /**
   * Overrides both flags, so setting it takes an open bubble away, and a delay that runs out
   * meanwhile shows nothing.
   */
  isDisabled?: boolean;
}

export function Tooltip({
  title,
  description,
  children,
  placement = 'top',
  delay = 1000,
  offset = 6,
  isDisabled = false,
}: TooltipProps) {
  // The delay goes to the hook alone; handing it to the trigger as well would make the pointer
  // wait twice.
  const { isWanted, isOpen, onWish } = useTooltipDelay(delay);
  return (
    <AriaTooltipTrigger
      delay={0}
      closeDelay={0}
      isOpen={isWanted && !isDisabled}
      onOpenChange={onWish}
      isDisabled={isDisabled}
    >
      {children}
      {/* Nearly every button has one, and nearly none of them is open. */}
      {isOpen && !isDisabled && (
        <AriaTooltip
          isOpen
          placement={placement}
          offset={offset}
          className={classNames(
            'pointer-events-none max-w-80 select-none text-pretty rounded-control bg-bubble px-2 text-bar shadow-menu wrap-anywhere',
            description ? 'py-1.5' : 'py-1',
          )}
        >
          <div className="font-semibold text-bubble-text">{title}</div>
          {description && <div className="mt-0.5 text-bubble-soft">{description}</div>}
        </AriaTooltip>
      )}
    </AriaTooltipTrigger>
  );
}
