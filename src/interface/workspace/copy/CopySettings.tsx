/*
 * Renders the right side of the copy dialog according to how far the chosen target has come: a
 * prompt, a spinner, an error, or the settings themselves. Once the key schema is there, the user
 * maps the key attributes, picks what happens to existing items and sees a preview made with the
 * same mapping. It keeps no state: mapping and mode belong to the parent and go back to it through
 * setMapping and setMode.
 */
import Table2 from 'lucide-react/icons/table-2';
import type { CopyMode, KeyMapping } from '../../../shared/protocol/tableTools';
import { countOf } from '../../../shared/text/countOf';
import type { Item } from '../../../shared/values';
import { Callout, EmptyState, RadioGroup, SectionLabel, Spinner } from '../../ui';
import { CopyPreview } from './CopyPreview';
import { KeyMappingTable } from './KeyMappingTable';
import type { ChosenTarget } from './useChosenTarget';

interface CopySettingsProps {
  target: ChosenTarget | undefined;
  /**
   * The rows as they would be sent; the mapping warnings and the preview are computed from these
   * same rows.
   */
  items: readonly Item[];
  mapping: KeyMapping;
  setMapping: (mapping: KeyMapping) => void;
  mode: CopyMode;
  setMode: (mode: CopyMode) => void;
  sourceAttributes: readonly string[];
  /** The rows lack attributes that their items have. */
  isPartial: boolean;
  /** Some rows have changes that are not saved yet. */
  hasChanges: boolean;
  /**
   * Locks the mapping and the mode while a copy runs; the preview stays visible.
   */
  isDisabled: boolean;
}

const PARTIAL_ROWS =
  'These rows hold only some attributes of their items, and so will the copies. Existing items are never overwritten with them. To copy whole items, read the rows from the table itself.';

/** How the rows fit into the chosen table, and what happens to the items that it has. */
export function CopySettings(props: CopySettingsProps) {
  const { target, items, mapping, setMapping, mode, setMode, sourceAttributes, isPartial, hasChanges, isDisabled } =
    props;
  // No target and a target in some state are handled by one switch: without a target the optional
  // chaining gives undefined, which has its own case. The other cases can then read target without
  // a check.
  switch (target?.status) {
    case undefined:
      return (
        <EmptyState
          icon={Table2}
          title="Pick a target table"
          description={`Choose the table to copy ${countOf(items.length, 'item')} into.`}
          className="m-auto"
        />
      );
    case 'reading':
      return <Spinner label={`Reading the key schema of ${target.table.tableName}...`} />;
    case 'failed':
      return (
        <Callout tone="danger" role="alert">
          {target.error}
        </Callout>
      );
    // The schema is read from the target only in this state, so everything that needs key
    // attributes has to stay inside this case.
    case 'ready': {
      const { schema } = target;
      // Partial rows disable just the overwrite option, since a put replaces the whole item and
      // would drop the attributes that the row lacks.
      return (
        <>
          {isPartial && <Callout tone="warning">{PARTIAL_ROWS}</Callout>}
          {hasChanges && <Callout tone="warning">Your changes are copied, too, whether they are saved or not.</Callout>}
          <section className="flex flex-col gap-1.5">
            <SectionLabel as="h3" className="normal-case">{`Key mapping for ${schema.tableName}`}</SectionLabel>
            <KeyMappingTable
              rows={items}
              schema={schema}
              mapping={mapping}
              sourceAttributes={sourceAttributes}
              isDisabled={isDisabled}
              onChange={setMapping}
            />
          </section>
          <section className="flex flex-col gap-1.5">
            <SectionLabel as="h3">When an item already exists</SectionLabel>
            <RadioGroup
              aria-label="When an item already exists"
              orientation="horizontal"
              options={[
                { value: 'skip-existing', label: 'Skip existing items', hint: 'Conditional put per item' },
                { value: 'overwrite', label: 'Overwrite existing items', hint: 'Batch write', isDisabled: isPartial },
              ]}
              value={mode}
              onChange={setMode}
              isDisabled={isDisabled}
            />
          </section>
          <CopyPreview rows={items} schema={schema} mapping={mapping} />
        </>
      );
    }
  }
}
