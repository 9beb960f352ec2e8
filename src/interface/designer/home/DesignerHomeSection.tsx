/*
 * Frames a part of the home page with a heading, a line of help and a bordered panel for its
 * content.
 */
import { type ReactNode, useId } from 'react';
import { Heading, HelperText } from '../../ui';

interface DesignerHomeSectionProps {
  title: string;
  description: string;
  children: ReactNode;
}

export function DesignerHomeSection({ title, description, children }: DesignerHomeSectionProps) {
  // Ties the section to its heading for screen readers; a fixed id would clash, as the page can
  // hold two sections.
  const titleId = useId();
  return (
    <section aria-labelledby={titleId}>
      <Heading as="h2" id={titleId}>
        {title}
      </Heading>
      <HelperText className="mt-1 mb-3">{description}</HelperText>
      <div className="overflow-hidden rounded-panel border border-line bg-ground">{children}</div>
    </section>
  );
}
