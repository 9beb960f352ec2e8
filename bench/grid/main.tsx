import { createRoot } from 'react-dom/client';
import '../../src/interface/ui/styles/index.css';
import { TabsProvider } from '../../src/interface/state/tabs';
import { QueryStateProvider } from '../../src/interface/workspace';
import { EmptyList } from './EmptyList';
import { FullTable } from './FullTable';
import { scrollFrames } from './scrollFrames';

const ROWS = 100_000;
const ROWS_PER_PAGE = 100;
const FRAMES_BETWEEN_PAGES = 5;

/** How long each frame took, in milliseconds. */
export interface ScrollTimes {
  down: number[];
  right: number[];
}

/** Scrolls what is shown down and sideways while pages of items arrive. */
async function scrollThrough(receivePage: (itemCount: number) => void): Promise<ScrollTimes> {
  const list = document.querySelector('[data-scrolls], [role=grid]')!;
  const onFrame = (frame: number) => frame % FRAMES_BETWEEN_PAGES === 0 && receivePage(ROWS_PER_PAGE);
  return {
    down: await scrollFrames(list, 'scrollTop', onFrame),
    right: await scrollFrames(list, 'scrollLeft', onFrame),
  };
}

/** The page's address says which of the two it shows. */
const Content = location.hash === '#empty' ? EmptyList : FullTable;
createRoot(document.getElementById('root')!).render(
  <TabsProvider>
    <QueryStateProvider>
      <Content
        rowCount={ROWS}
        onReady={receivePage => Object.assign(window, { scrollThrough: () => scrollThrough(receivePage) })}
      />
    </QueryStateProvider>
  </TabsProvider>,
);
