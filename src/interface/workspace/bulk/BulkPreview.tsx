import { CodeBlock, HelperText, PanelFrame, SectionLabel } from '../../ui';
import { formatChangeLine, formatKeyText } from '../history/entryTexts';
import type { AttributeChange } from '../updates/diffAttributes';
import type { PreviewedItem } from './previewBulkEdit';

const changeLook: Record<AttributeChange['type'], string> = {
  added: 'text-good',
  removed: 'text-bad',
  changed: 'text-warn',
};

interface BulkPreviewProps {
  rows: readonly PreviewedItem[];
  total: string;
  /** The edit has run: what would come next must not read like its result. */
  isAgain: boolean;
  /** The rows lack attributes that their items have. */
  isPartial: boolean;
  /** Which items the edit skips, such as "no longer match": only the table can tell them. */
  skipped: readonly string[];
}

/** What the edit does to a few of its items. */
export function BulkPreview({ rows, total, isAgain, isPartial, skipped }: BulkPreviewProps) {
  return (
    <section className="flex flex-col gap-1.5">
      <SectionLabel as="h3">{`${isAgain ? 'If applied again' : 'Preview'} (${rows.length} of ${total})`}</SectionLabel>
      {isPartial && (
        <HelperText>
          These rows hold only some attributes of their items. The preview takes all others for absent; the edit does
          not.
        </HelperText>
      )}
      {skipped.length > 0 && (
        <HelperText>{`Items that ${skipped.join(' or ')} are skipped, also if listed here.`}</HelperText>
      )}
      <PanelFrame>
        <ol className="list-inside list-decimal divide-y divide-line whitespace-pre-wrap font-code text-bar wrap-anywhere">
          {rows.map(({ key, changes, error }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a row without a key has no other name
            <li key={index} className="px-3 py-1.5 marker:text-faint">
              <span className="text-normal">{formatKeyText(key)}</span>
              {error !== undefined && <div className="pl-5 text-bad">{error}</div>}
              {changes?.length === 0 && <div className="pl-5 text-faint">no change</div>}
              {changes?.map(change => (
                <div key={change.attribute} className={`pl-5 ${changeLook[change.type]}`}>
                  {formatChangeLine(change)}
                </div>
              ))}
            </li>
          ))}
        </ol>
      </PanelFrame>
    </section>
  );
}

interface RequestPreviewProps {
  children: string;
  /** What an item must do to be updated, besides the shown condition, such as "exists". */
  checks: readonly string[];
}

export function RequestPreview({ children, checks }: RequestPreviewProps) {
  return (
    <section className="flex flex-col gap-1.5">
      <SectionLabel as="h3">Request preview</SectionLabel>
      <PanelFrame className="max-h-48 overflow-y-auto bg-panel">
        <CodeBlock>{children}</CodeBlock>
      </PanelFrame>
      <HelperText>
        {`Sent with the key of each item${checks.length > 0 ? `, and only if it still ${checks.join(' and ')}` : ''}.`}
      </HelperText>
    </section>
  );
}
