/*
 * Shows the sections of the control kit one below the other, with a button that switches the whole
 * page between light and dark.
 */
import { useLayoutEffect, useState } from 'react';
import { Button } from '../ui';
import { sections } from './sections';

export function KitPage() {
  const [isDark, setDark] = useState(false);
  // A layout effect runs before the browser paints, so the new colors appear together with the
  // pressed button. The classes sit on the root and body elements, outside what React renders
  // here.
  useLayoutEffect(() => {
    document.documentElement.classList.toggle('dark-mode', isDark);
    document.body.classList.toggle('darkmode--activated', isDark);
  }, [isDark]);

  // Each section has the name of its component function as key, so no two sections may share a
  // name.
  return (
    <main className="mx-auto max-w-[920px] px-6 pb-16">
      <header className="flex items-center justify-between pt-5">
        <h1 className="font-semibold text-title">Control kit</h1>
        <Button size="xs" isPressed={isDark} onClick={() => setDark(!isDark)}>
          Dark
        </Button>
      </header>
      {sections.map(Section => (
        <Section key={Section.name} />
      ))}
    </main>
  );
}
