import { useState } from 'react';
import { lazyScreen } from '../../lazyScreen';
import type { AddProfileModalProps } from './AddProfileModal';

const LoadedModal = lazyScreen(async () => (await import('./AddProfileModal')).AddProfileModal);

/** The dialog that adds a profile. Its library for forms loads when it is first opened, not with every profile list. */
export function AddProfileModal(props: AddProfileModalProps) {
  const [wasOpened, setOpened] = useState(false);
  if (props.isVisible && !wasOpened) setOpened(true);
  return wasOpened && <LoadedModal {...props} />;
}
