/*
 * Offers a button whose popover asks for a name and stores the current query under it. The button
 * and the `UI/OPEN_BOOKMARK` command share `isOpen`. The form passes the name to `save`, which
 * stores it, tells the tabs and closes the popover.
 */
import Star from 'lucide-react/icons/star';
import { memo, useContext, useState } from 'react';
import { notifyError, notifySuccess } from '../../state/Notifications';
import { type FilteringType, TabsContext } from '../../state/tabs';
import { Button, IconButton, Input, Popover } from '../../ui';
import { useCommand } from '../../utils/useCommand';
import { addFavorite } from '../query/saved/favorites';
import type { QueryState } from '../types';

const MIN_NAME_LENGTH = 3;

interface FavoriteButtonProps {
  tablePath: string;
  state: QueryState;
  mode: FilteringType;
  /** Whether the command for it means this button. */
  isSelected: boolean;
}

/** Keeps the query under a name. */
export const FavoriteButton = memo(function FavoriteButton(props: FavoriteButtonProps) {
  const { tablePath, state, mode, isSelected } = props;
  const { dispatch } = useContext(TabsContext.storeContext);
  const [isOpen, setOpen] = useState(false);
  // A second command closes the popover again. A bar that is not selected ignores it.
  useCommand('UI/OPEN_BOOKMARK', () => isSelected && setOpen(!isOpen));

  function save(name: string): void {
    try {
      // Must come first: when it throws, the error is shown and the popover stays open with the
      // typed name, so the user can try another.
      addFavorite(tablePath, name, state, mode);
    } catch (error) {
      notifyError(error);
      return;
    }
    dispatch({ type: 'ADD_NEW_FAV' });
    setOpen(false);
    notifySuccess('Favorite added!');
  }

  return (
    <Popover
      aria-label="New favorite"
      placement="bottom end"
      isOpen={isOpen}
      onOpenChange={setOpen}
      content={<AddFavoritePopup onSave={save} />}
    >
      <IconButton
        id="favorite-button"
        icon={Star}
        label="Favorite"
        tooltip="Save as favorite"
        size="xs"
        isPressed={isOpen}
      />
    </Popover>
  );
});

function AddFavoritePopup({ onSave }: { onSave: (name: string) => void }) {
  const [name, setName] = useState('');
  // Counts without outer spaces: " ab " has 2 and is too short. The name itself is passed on as
  // typed.
  const canSave = name.trim().length >= MIN_NAME_LENGTH;
  return (
    <form
      className="flex items-center gap-2"
      onSubmit={event => {
        // Otherwise the browser would submit the form itself and load the page anew.
        event.preventDefault();
        if (canSave) onSave(name);
      }}
    >
      <Input autoFocus aria-label="Favorite name" placeholder="Favorite name..." value={name} onChange={setName} />
      <Button type="submit" variant="accent" isDisabled={!canSave}>
        Save
      </Button>
    </form>
  );
}
