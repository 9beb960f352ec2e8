import { useEffect, useState } from 'react';
import { Spinner } from '../../../ui';
import { LoadProgress } from './LoadProgress';
import { useProfileLoad } from './useProfileLoad';

/** Takes the place of the workspace while the profiles load. */
export function ProfileLoadingScreen() {
  const { hasStarted, foundCount, loadedNames } = useProfileLoad();
  const isSlow = useIsSlow(hasStarted);

  // Every line has its room from the start, so that none moves when another one comes.
  return (
    <main className="m-auto flex w-full max-w-120 flex-col items-center px-8 text-center">
      <LoadProgress foundCount={foundCount} loadedCount={loadedNames.length} />
      <Spinner className="size-6 text-accent-soft" />
      <p role="status" className="mt-4 font-semibold text-title">
        {hasStarted ? 'Loading profiles...' : 'Inspecting AWS profile setup...'}
      </p>
      <p className="mt-1 h-4.5 w-full truncate text-soft">{loadedNames.at(-1)}</p>
      <p role="status" className="mt-6 h-9 text-balance text-faint">
        {isSlow && 'Loading profiles is taking longer than usual. Check your network, VPN or proxy.'}
      </p>
    </main>
  );
}

function useIsSlow(hasStarted: boolean): boolean {
  const [isSlow, setSlow] = useState(false);
  useEffect(() => {
    if (!hasStarted) return;
    const timer = setTimeout(() => setSlow(true), 5000);
    return () => clearTimeout(timer);
  }, [hasStarted]);
  return isSlow;
}
