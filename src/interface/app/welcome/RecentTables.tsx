/*
 * Lists the tables that were opened recently, each as a button that opens a new tab on it, or a
 * hint on how to find a table when there are none. The list is read while drawing and without a
 * subscription, so a change to it shows only at the next drawing. Each path is split to show the
 * table's name above its profile and region.
 */
import Table2 from 'lucide-react/icons/table-2';
import { useContext } from 'react';
import { parseTablePath } from '../../../shared/text/tablePath';
import { readRecentTables } from '../../state/recentTables';
import { TabsContext } from '../../state/tabs';
import { Kbd, renderIcon, ShortenedName } from '../../ui';
import { commandShortcut } from '../../utils/shortcuts';

export function RecentTables() {
  const { dispatch } = useContext(TabsContext.storeContext);
  const paths = readRecentTables();
  if (paths.length === 0) {
    return (
      <>
        <p className="text-faint">Tables you open will appear here.</p>
        <p className="text-soft">
          Choose one in the list at the left, or press <Kbd>{commandShortcut('UI/COMMANDER')}</Kbd> and type a part of
          its name.
        </p>
      </>
    );
  }
  return (
    <ul className="-mx-2 flex flex-col">
      {paths.map(tablePath => {
        // Without a table name in the path, the whole path stands as the name, the second line is
        // left out, and the button is named by its content instead of a label. Otherwise a table
        // Orders of profile dev in eu-west-1 is announced as "Orders, dev / eu-west-1".
        const { profileName, region, tableName } = parseTablePath(tablePath);
        return (
          <li key={tablePath}>
            <button
              type="button"
              aria-label={tableName ? `${tableName}, ${profileName} / ${region}` : undefined}
              className="flex w-full items-center gap-3 rounded-control px-2 py-1.5 text-left hover:bg-hover"
              onClick={() => dispatch({ type: 'NEW_TAB', tablePath, profileName })}
            >
              {renderIcon(Table2, 'size-4 text-faint')}
              <span className="min-w-0">
                <strong className="flex font-semibold">
                  <ShortenedName name={tableName || tablePath} />
                </strong>
                {tableName && (
                  <span className="flex text-bar text-faint">
                    <ShortenedName name={profileName} />
                    <span className="shrink-0 whitespace-pre"> / {region}</span>
                  </span>
                )}
              </span>
            </button>
          </li>
        );
      })}
    </ul>
  );
}
