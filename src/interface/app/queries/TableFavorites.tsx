/*
 * Draws the heading of one table and, while it is open, a row for each favorite passed in. The
 * parent decides what is open and which favorites are shown; nothing is kept here. Pressing a row
 * dispatches a new tab that starts with the filters of the favorite. The context menu writes to
 * storage and then dispatches an action, because storage itself announces no change.
 */
import House from 'lucide-react/icons/house';
import Star from 'lucide-react/icons/star';
import { useContext } from 'react';
import { parseTablePath } from '../../../shared/text/tablePath';
import { notifyError } from '../../state/Notifications';
import { readDefaultQuery } from '../../state/readDefaultQuery';
import { TabsContext } from '../../state/tabs';
import { Badge, ContextMenu, classNames, renderIcon, ShortenedName } from '../../ui';
import type { Favorite } from '../../utils/storage/favorite';
import { makeDefaultQuery, parametersOfFavorite, removeFavorite } from '../../workspace';
import { Chevron, rowLook } from '../sidebar/rows/rowParts';

interface TableFavoritesProps {
  tabKey: string;
  tablePath: string;
  tableName: string;
  /** Those to show. */
  favorites: readonly Favorite[];
  isOpen: boolean;
  onToggle: () => void;
}

/**
 * Shared by the heading and the favorite rows; the rows add a larger left padding to stand under
 * the heading.
 */
const buttonLook = classNames(rowLook, 'flex h-7 w-full items-center gap-1.5 px-2 text-left');

/** The saved queries of one table under its name. */
export function TableFavorites({ tabKey, tablePath, tableName, favorites, isOpen, onToggle }: TableFavoritesProps) {
  const { dispatch } = useContext(TabsContext.storeContext);
  // Read at each render instead of being held in state, so the redraw after a change shows the
  // house icon on the new default.
  const defaultId = readDefaultQuery(tablePath).id;

  // The profile comes from the path of the table, not from the tab in front. The params are spread
  // first, so the three favorite fields win over params of the same name.
  function open({ id, name, params }: Favorite): void {
    const { profileName } = parseTablePath(tablePath);
    const initialFiltersValue = { ...params, favoriteTablePath: tablePath, favoriteId: id, favoriteName: name };
    dispatch({ type: 'NEW_TAB', tablePath, profileName, showSchema: false, initialFiltersValue });
  }

  // Works for both menu items because makeDefaultQuery and removeFavorite take the same path and
  // id.
  function change(store: (tablePath: string, id: string) => void, { id }: Favorite): void {
    try {
      store(tablePath, id);
    } catch (error) {
      notifyError(error);
    }
    // Also reached after a failed write, when the error has been reported and the rows are to show
    // what storage holds.
    dispatch({ type: 'ADD_NEW_FAV' });
  }

  return (
    <>
      <button type="button" aria-expanded={isOpen} title={tableName} className={buttonLook} onClick={onToggle}>
        <Chevron isExpanded={isOpen} />
        <ShortenedName name={tableName} className="font-semibold text-normal" />
      </button>
      {isOpen &&
        favorites.map(favorite => (
          <ContextMenu
            key={favorite.id}
            aria-label={`Favorite actions (${tabKey})`}
            items={[
              { label: 'Set as default query', onSelect: () => change(makeDefaultQuery, favorite) },
              { label: 'Delete Favorite', danger: true, onSelect: () => change(removeFavorite, favorite) },
            ]}
          >
            <FavoriteRow favorite={favorite} isDefault={favorite.id === defaultId} onOpen={() => open(favorite)} />
          </ContextMenu>
        ))}
    </>
  );
}

interface FavoriteRowProps {
  favorite: Favorite;
  isDefault: boolean;
  onOpen: () => void;
}

function FavoriteRow({ favorite, isDefault, onOpen }: FavoriteRowProps) {
  const { name } = favorite;
  // For the parameters id and day the badge below has the title "Asks for: {{id}}, {{day}}"; with
  // none there is no badge.
  const parameters = parametersOfFavorite(favorite);
  return (
    <button
      type="button"
      title={isDefault ? `${name} (default query)` : name}
      className={classNames(buttonLook, 'pl-6')}
      onClick={onOpen}
    >
      {renderIcon(isDefault ? House : Star, 'size-3.5 text-faint')}
      <ShortenedName name={name} className="mr-auto" />
      {parameters.length > 0 && (
        <Badge
          role="img"
          size="sm"
          aria-label="Parameterised favorite"
          title={`Asks for: ${parameters.map(parameter => `{{${parameter}}}`).join(', ')}`}
        >
          {'{{ }}'}
        </Badge>
      )}
    </button>
  );
}
