import { TabsContext } from '../../state/tabs';
import { useStoreSelector } from '../../utils/createReducerContext';

/** A table with one row lifted out. It is drawn for light pages only. */
export function WelcomeArtwork() {
  const isDark = useStoreSelector(TabsContext, state => state.isDarkModeEnabled);
  if (isDark) return null;
  return (
    <svg aria-hidden viewBox="0 0 100 100" className="size-25 fill-none stroke-2 stroke-line-strong">
      <rect x="14" y="18" width="72" height="64" rx="8" />
      <path d="M14 34h72M38 34v48M14 66h72" />
      <rect x="8" y="44" width="84" height="14" rx="5" className="fill-selected stroke-accent" />
      <path d="M16 51h12M44 51h30" strokeLinecap="round" className="stroke-accent" />
    </svg>
  );
}
