import { useState } from 'react';
import { HoverCard, TooltipTrigger } from '../../../ui';
import { valueLook } from './cellLook';
import { TtlTooltip } from './TtlTooltip';

/** When an item expires. Under the pointer the time appears in words. */
export function TtlBadgeCell({ text }: { text: string }) {
  const [isReached, setReached] = useState(false);
  if (!/^\d+(\.\d+)?$/.test(text.trim())) return <span className={valueLook}>{text}</span>;
  return (
    <span className="relative flex h-[25px] w-full items-center gap-1.5 px-2.5" onPointerEnter={() => setReached(true)}>
      <span className="truncate text-type-number tabular-nums">{text}</span>
      <span className="rounded-[3px] bg-sunken px-1 font-semibold text-faint text-small">TTL</span>
      {/* It costs more than the rest of its row, so it waits until somebody comes near. */}
      {isReached && (
        <HoverCard aria-label="Time to live" content={<TtlTooltip seconds={Number.parseInt(text, 10)} />}>
          <TooltipTrigger aria-label="Show the time" className="absolute inset-0">
            {null}
          </TooltipTrigger>
        </HoverCard>
      )}
    </span>
  );
}
