/*
 * Shows the fetching options as a column of labelled controls without a save button. Each control
 * hands its option's name and new value to `change`, which updates the shown options, stores the
 * value and tells the tabs. Auto-refresh is the exception in what it displays: its switch follows
 * the selected tab, not the stored option.
 */
import ChevronRight from 'lucide-react/icons/chevron-right';
import { useId } from 'react';
import { getSelectedTab, getTabAutoRefresh, TabsContext } from '../../../state/tabs';
import { HelperText, NumberInput, Toggle } from '../../../ui';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { MIN_AUTO_REFRESH_INTERVAL } from '../../../utils/fetchingOptions';
import { OptionRow } from './OptionRow';
import { StreamSafetyLimits } from './StreamSafetyLimits';
import { useFetchingOptions } from './useFetchingOptions';

/** What the popup over a table's footer holds: how tables are fetched. */
export function FetchingOptionsPopup() {
  // Prefixes the ids of all controls, so that labels still find their own control if the popup is
  // drawn twice on a page.
  const id = useId();
  // The popup holds the options as they were read when it was mounted, plus the changes made
  // through `change` since then.
  const [options, change] = useFetchingOptions();
  // The clock beside it switches the refresh of one tab.
  const isRefreshed = useStoreSelector(TabsContext, state => {
    const tab = getSelectedTab(state);
    // The tab's own setting wins over the stored one. With the option on but the refresh of this
    // tab switched off, the switch shows off. Only without a selected tab does the stored option
    // decide.
    return tab ? getTabAutoRefresh(tab) : options.autoRefresh;
  });

  // Props for a number field. The id is the prefix plus the option's name, and the `htmlFor` of
  // the row has to be built the same way or the label loses its control. Only options that hold
  // numbers are allowed as names.
  const numberOf = (name: 'paginationLimit' | 'initialStreamLimit' | 'autoRefreshInterval') => ({
    id: id + name,
    value: options[name],
    onChange: (value: number) => change(name, value),
  });
  // The same for switches; `checked` is the option behind Enable Streaming. The auto-refresh
  // switch spreads these props first and then sets its own `isSelected`, so that order must stay.
  const flagOf = (name: 'checked' | 'freezeKeyColumns' | 'autoRefresh') => ({
    id: id + name,
    isSelected: options[name],
    // For `autoRefresh` this does more than store the option: the hook also dispatches the new
    // state to the tabs, which is how the switch above comes to follow.
    onChange: (value: boolean) => change(name, value),
  });

  return (
    <div className="flex w-82 flex-col gap-1">
      <OptionRow label="Items per page" htmlFor={`${id}paginationLimit`}>
        <NumberInput {...numberOf('paginationLimit')} aria-label="Items per page" minValue={1} className="w-28" />
      </OptionRow>
      <OptionRow label="Enable Streaming" htmlFor={`${id}checked`}>
        <Toggle {...flagOf('checked')} aria-label="Enable streaming" />
      </OptionRow>
      <OptionRow label="Initial Stream Limit" htmlFor={`${id}initialStreamLimit`}>
        <NumberInput
          {...numberOf('initialStreamLimit')}
          aria-label="Initial stream limit"
          minValue={1}
          className="w-28"
        />
      </OptionRow>
      <HelperText className="my-1">
        Page size counts items evaluated before filtering. The stream limit counts matches and is checked after each
        page.
      </HelperText>
      <details className="group">
        <summary className="flex min-h-8 cursor-pointer list-none items-center gap-1 rounded-control font-medium">
          <ChevronRight aria-hidden className="-ml-0.5 size-3.5 text-faint group-open:rotate-90" />
          Stream safety limits
        </summary>
        <StreamSafetyLimits values={options} onChange={change} />
      </details>
      <OptionRow label="Freeze key column(s)" htmlFor={`${id}freezeKeyColumns`}>
        <Toggle {...flagOf('freezeKeyColumns')} aria-label="Freeze key columns" />
      </OptionRow>
      <OptionRow label="Auto-refresh" htmlFor={`${id}autoRefresh`}>
        <Toggle {...flagOf('autoRefresh')} isSelected={isRefreshed} aria-label="Auto-refresh" />
      </OptionRow>
      <div className="flex items-center justify-end gap-2 text-soft">
        every
        <NumberInput
          {...numberOf('autoRefreshInterval')}
          aria-label="Auto-refresh interval in seconds"
          minValue={MIN_AUTO_REFRESH_INTERVAL}
          step={1}
          className="w-20"
        />
        seconds
      </div>
    </div>
  );
}
