/*
 * Draws the settings for fetching from a single options object and its change function, both taken
 * from `useFetchingOptions`. Two small helpers turn an option's name into the props of a number
 * field or a toggle, so value and handler cannot belong to different options. The stream limits
 * get the whole object and the same change function.
 */
import { NumberInput, Toggle } from '../../ui';
import { type FetchingOptions, MIN_AUTO_REFRESH_INTERVAL } from '../../utils/fetchingOptions';
import { StreamSafetyLimits, useFetchingOptions } from '../../workspace';
import { SettingBlock } from './parts/SettingBlock';

/**
 * The names of those options whose value fits `Type`. Each name maps to itself or to `never`, and
 * indexing by all names makes a union from which `never` drops out. For `number`,
 * `paginationLimit` stays and `checked` goes, so `numberOf('checked')` does not compile.
 */
type OptionOf<Type> = {
  [Name in keyof FetchingOptions]: FetchingOptions[Name] extends Type ? Name : never;
}[keyof FetchingOptions];

/** How tables are fetched: one set of options, whose blocks change together. */
export function FetchingSettings() {
  // No draft is held here: a control shows what the hook returns and hands each change straight
  // back to it.
  const [options, change] = useFetchingOptions();
  // The minimum of 1 is a default. Props written after the spread win, which is how the
  // auto-refresh interval gets its higher minimum; placed before the spread, that minimum would be
  // lost.
  const numberOf = (name: OptionOf<number>) => ({
    value: options[name],
    onChange: (value: number) => change(name, value),
    minValue: 1,
    step: 1,
    className: 'w-40',
  });
  // Carries no label, since each toggle adds its own next to the spread.
  const flagOf = (name: OptionOf<boolean>) => ({
    isSelected: options[name],
    onChange: (value: boolean) => change(name, value),
    className: '@xl:mt-1.5',
  });

  return (
    <>
      <SettingBlock
        title="Pagination Limit"
        hint="Maximum items evaluated per Query or Scan call, before filtering (also limited to 1 MB by DynamoDB). A page can return zero matches and still have more data to scan."
      >
        <NumberInput {...numberOf('paginationLimit')} aria-label="Pagination limit" />
      </SettingBlock>
      <SettingBlock title="Enable Streaming">
        <Toggle
          {...flagOf('checked')}
          label="Enable streaming"
          hint="If enabled, Sorvanta will automatically invoke queries/scan to fetch paginated data"
        />
      </SettingBlock>
      <SettingBlock
        title="Initial Stream Limit"
        hint="Matching items to fetch per stream, including each Resume. Checked after each page; the last page may exceed this limit."
      >
        <NumberInput {...numberOf('initialStreamLimit')} aria-label="Initial stream limit" />
      </SettingBlock>
      <SettingBlock title="Stream safety limits">
        <div className="@xl:mt-1.5">
          <StreamSafetyLimits values={options} onChange={change} />
        </div>
      </SettingBlock>
      <SettingBlock title="Freeze primary key column(s)">
        <Toggle
          {...flagOf('freezeKeyColumns')}
          label="Freeze key columns"
          hint="If enabled, partition and sort key columns are always visible"
        />
      </SettingBlock>
      <SettingBlock title="Auto-refresh">
        <Toggle
          {...flagOf('autoRefresh')}
          label="Auto-refresh"
          hint="If enabled, the current query or scan is re-run automatically while the table is on screen (paused while a fetch is running or there are unsaved changes)"
        />
      </SettingBlock>
      <SettingBlock
        title="Auto-refresh interval (seconds)"
        hint={`Seconds between automatic refetches (minimum ${MIN_AUTO_REFRESH_INTERVAL})`}
      >
        <NumberInput
          {...numberOf('autoRefreshInterval')}
          minValue={MIN_AUTO_REFRESH_INTERVAL}
          aria-label="Auto-refresh interval in seconds"
        />
      </SettingBlock>
    </>
  );
}
