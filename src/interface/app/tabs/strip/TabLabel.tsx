/*
 * Draws the inside of one tab in the strip and reads what it needs from the tabs store by the
 * tab's key. Each selector returns a plain string or boolean, so changes to other tabs or to other
 * fields of this one give equal values and need no new drawing. While the tab is in front, an
 * effect keeps it scrolled into view. Closing goes through useCloseTab, from the button or from
 * the middle mouse button.
 */
import Table2 from 'lucide-react/icons/table-2';
import X from 'lucide-react/icons/x';
import { memo, useCallback, useEffect, useRef } from 'react';
import { tablePathText } from '../../../../shared/text/tablePath';
import { getSelectedTab, type TabRecord, TabsContext } from '../../../state/tabs';
import { IconButton, renderIcon, ShortenedName, Spinner } from '../../../ui';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { useCloseTab } from '../useCloseTab';

/** The id of the element that names a tab. */
export function tabNameId(tabKey: string): string {
  // TabStrip points aria-labelledby at this id. The close button lies outside the named element,
  // so its label does not become part of the tab's name.
  return `tab-name-${tabKey}`;
}

/**
 * Made once, so that the button gets the same element at every drawing.
 */
const busyIcon = <Spinner className="size-3" />;
const closeIcon = <X aria-hidden className="size-3" />;

interface TabLabelProps {
  tabKey: string;
  /** The tab is the one in front. */
  isShown: boolean;
}

/** One tab of the strip: what it shows, whether that is out of date, and the button that closes it. */
export const TabLabel = memo(function TabLabel({ tabKey, isShown }: TabLabelProps) {
  // The way up to the element with the tab role, which is drawn around this label and not by it.
  const label = useRef<HTMLSpanElement>(null);
  const closeTab = useCloseTab();
  // The tab may be gone from the store while its label is still drawn; the empty string covers
  // that moment.
  const title = useStoreSelector(TabsContext, state => getSelectedTab(state, tabKey)?.title ?? '');
  const path = useStoreSelector(TabsContext, state => tablePathText(getSelectedTab(state, tabKey)?.tablePath ?? ''));
  const staleReason = useStoreSelector(TabsContext, state => staleReasonOf(getSelectedTab(state, tabKey)));
  const isBusy = useStoreSelector(TabsContext, state => isLoading(getSelectedTab(state, tabKey)));
  const close = useCallback(() => closeTab(tabKey), [closeTab, tabKey]);

  // The strip has no bar to scroll with, and another title takes another room.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    // Only the tab in front may scroll the strip, or the labels would pull it in different
    // directions.
    if (!isShown) return;
    const reveal = () =>
      label.current?.closest('[role="tab"]')?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    // Once now, for a tab that was just selected or renamed, and again whenever the window changes
    // its size.
    reveal();
    window.addEventListener('resize', reveal);
    return () => window.removeEventListener('resize', reveal);
  }, [isShown, title]);

  return (
    <span
      ref={label}
      className="flex h-full items-center gap-1.5 pl-1"
      onAuxClick={event => event.button === 1 && close()}
    >
      {renderIcon(Table2, 'size-3.5 text-faint')}
      <span id={tabNameId(tabKey)} className="flex min-w-0 gap-1.5">
        <span title={path || title} className="flex max-w-44">
          <ShortenedName name={title} />
        </span>
        {staleReason && (
          <span title={staleReason} className="font-bold text-warn">
            <span aria-hidden>!</span>
            <span className="sr-only">(stale)</span>
          </span>
        )}
      </span>
      <IconButton
        icon={isBusy ? busyIcon : closeIcon}
        label={`Close ${title}`}
        size="xs"
        className="size-5"
        onClick={close}
      />
    </span>
  );
});

/**
 * The empty string means up to date and hides the mark. A stale tab without a reason of its own
 * gets the general text, so the mark never lacks an explanation.
 */
function staleReasonOf(tab: TabRecord | undefined): string {
  return tab?.stale ? tab.staleReason || 'This tab may be stale' : '';
}

/**
 * Any one of the three is enough to put the spinner in place of the cross; the button closes the
 * tab all the same.
 */
function isLoading(tab: TabRecord | undefined): boolean {
  return Boolean(tab?.isSchemaLoading || tab?.isDataLoading || tab?.isStreaming);
}
