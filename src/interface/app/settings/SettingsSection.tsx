import { useState } from 'react';
import { type TabRecord, TabsContext } from '../../state/tabs';
import { useStoreSelector } from '../../utils/createReducerContext';
import { RestartPage } from './RestartPage';
import { settingsPages } from './settingsPages';

/**
 * The settings page that the tab has open. It begins anew when the user comes back to the tab, so that it never shows,
 * or writes back, what was changed elsewhere meanwhile.
 */
export function SettingsSection({ tab }: { tab: TabRecord }) {
  const isSelected = useStoreSelector(TabsContext, state => state.selectedTabKey === tab.key);
  const [restarts, setRestarts] = useState(0);
  const page = tab.settingsSection;
  if (!isSelected) return null;
  return (
    <RestartPage value={() => setRestarts(count => count + 1)}>
      {/* Each page begins at its top. */}
      <section key={page} aria-label={`${page} settings`} className="min-h-0 flex-1 overflow-auto">
        <div key={restarts} className="@container max-w-200 px-8 py-2">
          {settingsPages[page]}
        </div>
      </section>
    </RestartPage>
  );
}
