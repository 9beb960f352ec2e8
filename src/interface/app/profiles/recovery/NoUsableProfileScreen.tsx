import { useContext } from 'react';
import { TabsContext } from '../../../state/tabs';
import { Heading } from '../../../ui';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { getSetting } from '../../../utils/SettingsProvider';
import { IncludedProfilesEditor } from '../included/IncludedProfilesEditor';
import { textsOf } from '../textsOf';
import { normalizeProfileDiagnostic } from './normalizeProfileDiagnostic';
import { ProfileDiagnosticPanel } from './ProfileDiagnosticPanel';

const nothingKnown = normalizeProfileDiagnostic(undefined);

/** Stands in the workspace when the profiles were loaded and there is none to work with. */
export function NoUsableProfileScreen() {
  const { dispatch } = useContext(TabsContext.storeContext);
  const diagnostic = useStoreSelector(TabsContext, state => state.profileDiscoveryDiagnostic) ?? nothingKnown;
  // The remembered names may be older than the diagnostic.
  const found = diagnostic.eligibleProfiles.length > 0 ? textsOf(getSetting('potentialProfiles')) : [];
  const canChoose = found.length > 0;

  return (
    <div className="mx-auto flex w-full max-w-160 flex-col gap-8 px-8 pt-[14vh] pb-8">
      {canChoose && (
        <section className="flex flex-col gap-4">
          <header>
            <Heading as="h2">Select a profile to load</Heading>
            <p className="mt-1 text-soft">
              Sorvanta discovered profiles, but none is usable with the current selection.
            </p>
          </header>
          <IncludedProfilesEditor allProfiles={found} startLoading={() => dispatch({ type: 'PROFILES_REQUEST' })} />
        </section>
      )}
      <ProfileDiagnosticPanel diagnostic={diagnostic} showPrimaryAction={!canChoose} />
    </div>
  );
}
