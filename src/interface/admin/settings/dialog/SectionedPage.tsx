import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { classNames } from '../../../ui';

export interface PageSection {
  id: string;
  title: string;
  /** Marks it in the list. */
  mark: 'changed' | 'needs attention' | false;
  /** Nothing when the section has nothing to show, which takes it off the list too. */
  content: ReactNode;
}

export interface SectionedPageProps {
  /** Names the list of sections. */
  label: string;
  sections: readonly PageSection[];
  /** Scrolls to this section as soon as it is given. */
  leadTo: string | undefined;
}

/** Sections under one another, with a list of them at the side that leads to each and shows where the user is. */
export function SectionedPage({ label, sections, leadTo }: SectionedPageProps) {
  const page = useRef<HTMLDivElement>(null);
  const shown = sections.filter(({ content }) => content);
  const [current, setCurrent] = useState(shown[0]?.id);
  const elementOf = (id: string) => page.current?.querySelector<HTMLElement>(`[data-section="${id}"]`);
  /** A short section, or one at the end, may not come to the place where the user would be thought to look. */
  const chosen = useRef<{ id: string; scrollTop: number }>(null);
  function show(id: string): void {
    elementOf(id)?.scrollIntoView({ block: 'start' });
    chosen.current = { id, scrollTop: page.current?.scrollTop ?? 0 };
    setCurrent(id);
  }
  const showLater = useEffectEvent(show);
  useEffect(() => {
    if (leadTo) showLater(leadTo);
  }, [leadTo]);

  function followScroll(): void {
    const area = page.current;
    if (!area || area.scrollTop === chosen.current?.scrollTop) return;
    chosen.current = null;
    const isAtEnd = area.scrollTop + area.clientHeight >= area.scrollHeight - 1;
    // What reaches into the upper third is what the user looks at.
    const line = area.getBoundingClientRect().top + area.clientHeight / 3;
    const passed = shown.filter(({ id }) => (elementOf(id)?.getBoundingClientRect().top ?? 0) <= line);
    setCurrent((isAtEnd ? shown : passed).at(-1)?.id ?? shown[0]?.id);
  }

  return (
    <div className="flex min-h-0 flex-1">
      <nav
        aria-label={label}
        className="flex w-44 shrink-0 flex-col gap-0.5 overflow-y-auto border-line border-r bg-panel p-2"
      >
        {shown.map(({ id, title, mark }) => (
          <button
            key={id}
            type="button"
            aria-current={id === current ? 'true' : undefined}
            onClick={() => show(id)}
            className={classNames(
              'flex h-7 items-center gap-2 rounded-control px-2 text-left font-medium',
              id === current ? 'bg-selected text-normal' : 'text-soft hover:bg-hover hover:text-normal',
            )}
          >
            <span className="min-w-0 flex-1 truncate">{title}</span>
            {mark && (
              <span
                role="img"
                aria-label={mark}
                title={mark}
                className={classNames('size-1.5 rounded-full', mark === 'changed' ? 'bg-accent' : 'bg-warn')}
              />
            )}
          </button>
        ))}
      </nav>
      <div ref={page} onScroll={followScroll} className="flex min-w-0 flex-1 flex-col gap-4 overflow-y-auto p-4">
        {shown.map(({ id, content }) => (
          <div key={id} data-section={id} className="flex scroll-mt-4 flex-col gap-4">
            {content}
          </div>
        ))}
      </div>
    </div>
  );
}
