import { type ComponentType, memo, useEffect, useState } from 'react';
import { PanelBoundary } from '../ui';

interface ScreenSource<P> {
  /** Absent until it is loaded. */
  Screen?: ComponentType<P>;
  load(): Promise<void>;
}

const sources: Pick<ScreenSource<never>, 'load'>[] = [];

/** Loads every screen there is, so that each is there at once when it is wanted. */
export function preloadScreens(): void {
  // One that fails is loaded again when it is drawn, and says so there.
  for (const source of sources) source.load().catch(() => {});
}

/**
 * A screen whose code the page loads when it first needs it. It draws nothing until then, and afterwards without a wait:
 * React's own way of doing this would hide it for a moment even when it is loaded. A screen that fails, fails alone.
 */
export function lazyScreen<P extends object>(load: () => Promise<ComponentType<P>>) {
  const source: ScreenSource<P> = {
    load: async () => {
      source.Screen ??= await load();
    },
  };
  sources.push(source);
  return memo((properties: P) => (
    <PanelBoundary resetKeys={Object.values(properties)}>
      <LoadedScreen source={source} properties={properties} />
    </PanelBoundary>
  ));
}

function LoadedScreen<P extends object>({ source, properties }: { source: ScreenSource<P>; properties: P }) {
  const [outcome, setOutcome] = useState<{ failure?: unknown }>();
  const { Screen } = source;
  useEffect(() => {
    // What was drawn counts: the code may have come since.
    if (Screen) return;
    source.load().then(
      () => setOutcome({}),
      (failure: unknown) => setOutcome({ failure }),
    );
  }, [source, Screen]);
  if (outcome?.failure) throw outcome.failure;
  return Screen ? <Screen {...properties} /> : null;
}
