import type { CopyTargetSchema, KeyMapping } from '../../../shared/protocol/tableTools';
import { formatCount } from '../../../shared/text/countOf';
import { mapItemToKeySchema } from '../../../shared/text/keyMapping';
import type { Item } from '../../../shared/values';
import { PanelFrame, SectionLabel } from '../../ui';

const PREVIEWED_ROWS = 5;

interface CopyPreviewProps {
  rows: readonly Item[];
  schema: CopyTargetSchema;
  mapping: KeyMapping;
}

/** The first items as the target would hold them. */
export function CopyPreview({ rows, schema, mapping }: CopyPreviewProps) {
  const shown = rows.slice(0, PREVIEWED_ROWS);
  return (
    <section className="flex flex-col gap-1.5">
      <SectionLabel as="h3">{`Preview (${shown.length} of ${formatCount(rows.length)})`}</SectionLabel>
      <PanelFrame>
        <ol className="divide-y divide-line font-code text-bar wrap-anywhere *:px-3 *:py-1.5">
          {shown.map((row, index) => {
            const mapped = mapItemToKeySchema(row, schema.KeySchema, schema.AttributeDefinitions, mapping);
            return (
              // biome-ignore lint/suspicious/noArrayIndexKey: the rows of the dialog stay the same
              <li key={index} className={mapped.ok ? undefined : 'text-bad'}>
                {/* In an element without padding, in which half of the next line would show. */}
                <span className="line-clamp-4">{mapped.ok ? JSON.stringify(mapped.item) : mapped.error.message}</span>
              </li>
            );
          })}
        </ol>
      </PanelFrame>
    </section>
  );
}
