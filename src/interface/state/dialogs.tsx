import { Fragment, type ReactNode, useEffect, useSyncExternalStore } from 'react';
import { createStore } from '../utils/createStore';

/** What every dialog is given, as `ModalBase` takes it. */
export interface DialogControl {
  isVisible: boolean;
  onClose: () => void;
}

/** For dialogs about a whole table. */
export interface TableDialogProps extends DialogControl {
  tableName: string;
  tablePath: string;
}

interface OpenedDialog {
  id: number;
  draw: (control: DialogControl) => ReactNode;
  isVisible: boolean;
  /** In milliseconds since 1970. */
  closedAt?: number;
}

/** Milliseconds in which work that was ended with its dialog tells what has become of it. */
const AFTERLIFE = 60_000;

type Change = (opened: readonly OpenedDialog[]) => readonly OpenedDialog[];

const dialogs = createStore<readonly OpenedDialog[], Change>((opened, change) => change(opened), []);
let lastId = 0;

/**
 * Shows a dialog that belongs to the window. It lives until the user closes it, whatever becomes of the screen that
 * opened it, so the work that it shows is never cut off unseen.
 */
export function openDialog(draw: OpenedDialog['draw']): void {
  lastId += 1;
  const dialog = { id: lastId, draw, isVisible: true };
  const isNeeded = ({ closedAt = Date.now() }: OpenedDialog) => Date.now() - closedAt < AFTERLIFE;
  dialogs.dispatch(opened => [...opened.filter(isNeeded), dialog]);
}

function closeDialog(id: number): void {
  const closed = { isVisible: false, closedAt: Date.now() };
  dialogs.dispatch(opened => opened.map(dialog => (dialog.id === id ? { ...dialog, ...closed } : dialog)));
}

/** Whether one of them covers the window. */
export function useIsDialogOpen(): boolean {
  return useSyncExternalStore(dialogs.subscribe, () => dialogs.getState().some(({ isVisible }) => isVisible));
}

/** Draws the dialogs of the window. It stands where nothing takes it away. */
export function DialogHost() {
  const opened = useSyncExternalStore(dialogs.subscribe, dialogs.getState);
  useEffect(() => () => dialogs.dispatch(() => []), []);
  return opened.map(({ id, draw, isVisible }) => (
    <Fragment key={id}>{draw({ isVisible, onClose: () => closeDialog(id) })}</Fragment>
  ));
}
