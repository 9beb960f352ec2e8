import { type MouseEvent, type ReactNode, useCallback, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { classNames } from '../classNames';
import { type PassedAttributes, present } from '../passedAttributes';
import { MenuList } from './MenuList';
import { MenuPopover } from './MenuPopover';
import type { MenuEntry } from './menuEntries';
import { useSecondaryClick } from './useSecondaryClick';

export interface ContextMenuProps extends PassedAttributes {
  /** The region that reacts to the secondary click. */
  children: ReactNode;
  /** Read when the menu opens: a handler inside the region may still change them during the same click. */
  items: MenuEntry[];
  isDisabled?: boolean | undefined;
  onOpenChange?: ((isOpen: boolean) => void) | undefined;
  className?: string | undefined;
  popoverClassName?: string | undefined;
}

export function ContextMenu({
  children,
  items,
  'aria-label': label = 'Menu',
  isDisabled = false,
  onOpenChange,
  className,
  popoverClassName,
  ...rest
}: ContextMenuProps) {
  const region = useRef<HTMLDivElement>(null);
  const [anchor, setAnchor] = useState<DOMRect | null>(null);
  const hasMenu = useNewest(!isDisabled && items.length > 0);
  const reportOpen = useNewest(onOpenChange);

  const close = useCallback(() => {
    setAnchor(null);
    reportOpen.current?.(false);
  }, [reportOpen]);
  useSecondaryClick(anchor !== null, close);

  function open(event: MouseEvent<HTMLElement>) {
    // Dialogs opened from inside the region are its children to React, but lie elsewhere on the page.
    if (!(event.target instanceof Element && event.currentTarget.contains(event.target))) return;
    flushSync(() => {});
    if (!hasMenu.current) return;
    event.preventDefault();
    event.stopPropagation();
    setAnchor(anchorOf(event.target, event));
    onOpenChange?.(true);
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the region has no role of its own, whatever it holds has
    <div
      {...present(rest)}
      ref={region}
      data-context-menu-trigger
      className={classNames('contents', className)}
      onContextMenu={open}
    >
      {children}
      {anchor && (
        <MenuPopover
          isOpen
          onOpenChange={isOpen => !isOpen && close()}
          triggerRef={region}
          getTargetRect={() => anchor}
          // Beside the pointer, and as far up as it takes to show every entry.
          placement="right top"
          offset={0}
          className={popoverClassName}
        >
          <MenuList
            items={items}
            aria-label={label}
            popoverClassName={popoverClassName}
            autoFocus="first"
            onClose={close}
          />
        </MenuPopover>
      )}
    </div>
  );
}

/** The pointer's position, or for a menu called from the keyboard a point just inside the target's corner. */
function anchorOf(target: Element, { clientX, clientY }: MouseEvent): DOMRect {
  if (clientX !== 0 || clientY !== 0) return new DOMRect(clientX, clientY, 0, 0);
  const { left, top, width, height } = target.getBoundingClientRect();
  return new DOMRect(left + Math.min(width, 16), top + Math.min(height, 16), 0, 0);
}

function useNewest<T>(value: T) {
  const newest = useRef(value);
  useLayoutEffect(() => {
    newest.current = value;
  });
  return newest;
}
