import type { LucideIconData, LucideProps } from 'lucide-react';
import { createElement } from 'react';

/**
 * Stands in for the library's function in the built program, as vite.config.ts says: that one makes two components
 * of every icon and puts its attributes together anew each time. What all icons share is in base.css.
 */
// biome-ignore lint/style/noDefaultExport: the library imports it so
export default function createLucideIcon({ size = 24, node }: LucideIconData) {
  const viewBox = `0 0 ${size} ${size}`;
  const shapes = node.map(([tag, attributes]) => createElement(tag, attributes));
  return ({ className = '', ...rest }: LucideProps) => {
    const isHidden = !rest['aria-label'] || undefined;
    return createElement(
      'svg',
      { 'aria-hidden': isHidden, ...rest, viewBox, className: `line-icon ${className}` },
      shapes,
    );
  };
}
