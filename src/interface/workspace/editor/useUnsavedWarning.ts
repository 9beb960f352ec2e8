import { useEffect } from 'react';
import { keepPage } from '../../utils/keepPage';

/** Lets the browser ask before changes go with the page. */
export function useUnsavedWarning(hasChanges: boolean): void {
  useEffect(() => (hasChanges ? keepPage() : undefined), [hasChanges]);
}
