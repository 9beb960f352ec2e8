/*
 * Excludes regions from scanning for all profiles, tells the user and asks for the profiles again.
 * The request to reload comes last, after the exclusion has been handed on.
 */
import { countOf } from '../../../shared/text/countOf';
import { notifySuccess } from '../../state/Notifications';
import type { TabsAction } from '../../state/tabs';
import { changeExcludedRegions } from '../settings/general/changeExcludedRegions';

type Dispatch = (action: TabsAction) => void;

/** Looks for tables in these regions no more, in any profile. */
export function excludeRegions(dispatch: Dispatch, names: readonly string[]): void {
  changeExcludedRegions(dispatch, { added: names, removed: [] });
  notifySuccess(`${countOf(names.length, 'region')} excluded from scanning. Reloading profiles...`);
  dispatch({ type: 'PROFILES_REQUEST' });
}
