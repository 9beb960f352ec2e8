/*
 * Shows one row per key attribute of the target, with its type, a select for the source attribute
 * and the warnings that the current choice causes. The warnings are computed from the rows
 * whenever the mapping changes, so the user sees the effect of a choice before copying. The
 * mapping is owned by the parent: a row reports just the chosen name, and the table merges it into
 * a new mapping.
 */
import { useMemo } from 'react';
import type { CopyTargetSchema, KeyMapping } from '../../../shared/protocol/tableTools';
import { attributeTypeLabel } from '../../../shared/text/keyMapping';
import type { Item } from '../../../shared/values';
import { Badge, NativeSelect, PanelFrame } from '../../ui';
import { type KeyMappingReport, keyMappingWarnings } from './keyMappingWarnings';

interface KeyMappingTableProps {
  rows: readonly Item[];
  schema: CopyTargetSchema;
  mapping: KeyMapping;
  /**
   * The names to choose from, which the dialog collects from the key attributes of the source
   * table and from the items.
   */
  sourceAttributes: readonly string[];
  isDisabled: boolean;
  /**
   * Receives the whole mapping with one entry replaced, not just the change.
   */
  onChange: (mapping: KeyMapping) => void;
}

/** Lets the user say which attribute fills each key attribute of the target. */
export function KeyMappingTable(props: KeyMappingTableProps) {
  const { rows, schema, mapping, sourceAttributes, isDisabled, onChange } = props;
  // The reports must come in the order of schema.KeySchema, since the partition or sort badge is
  // looked up by the index of the report. The memo avoids going through all rows again on renders
  // that change none of the three inputs.
  const reports = useMemo(() => keyMappingWarnings(rows, schema, mapping), [rows, schema, mapping]);
  return (
    <PanelFrame>
      <table className="w-full table-fixed text-left">
        <thead className="border-line border-b bg-panel text-faint text-small *:*:px-3 *:*:py-1 *:*:font-semibold">
          <tr>
            <th>Target key</th>
            <th className="w-20">Type</th>
            <th className="w-1/2">Source attribute</th>
          </tr>
        </thead>
        <tbody className="divide-y divide-line *:*:px-3 *:*:py-2 *:*:align-top">
          {reports.map((report, index) => (
            <KeyMappingRow
              key={report.targetAttribute}
              report={report}
              isPartitionKey={schema.KeySchema[index]?.KeyType === 'HASH'}
              source={mapping[report.targetAttribute] ?? ''}
              sourceAttributes={sourceAttributes}
              isDisabled={isDisabled}
              onChange={source => onChange({ ...mapping, [report.targetAttribute]: source })}
            />
          ))}
        </tbody>
      </table>
    </PanelFrame>
  );
}

interface KeyMappingRowProps {
  report: KeyMappingReport;
  isPartitionKey: boolean;
  /**
   * Empty while nothing is chosen, which selects the "Choose an attribute" option.
   */
  source: string;
  sourceAttributes: readonly string[];
  isDisabled: boolean;
  onChange: (source: string) => void;
}

function KeyMappingRow(props: KeyMappingRowProps) {
  const { report, isPartitionKey, source, sourceAttributes, isDisabled, onChange } = props;
  const { targetAttribute, expectedType, warnings } = report;
  // The empty string stands for "nothing chosen" in the select, so an attribute whose name is
  // empty is filtered out of the options; it could not be told apart from the placeholder. A key
  // attribute without a known type is labelled as a string.
  return (
    <tr>
      <td>
        <span className="flex min-h-8 flex-wrap items-center gap-2">
          <span className="font-code text-normal wrap-anywhere">{targetAttribute}</span>
          <Badge size="sm">{isPartitionKey ? 'partition' : 'sort'}</Badge>
        </span>
      </td>
      <td>
        <span className="flex min-h-8 items-center">{attributeTypeLabel(expectedType ?? 'S')}</span>
      </td>
      <td>
        <NativeSelect
          aria-label={`Source attribute for ${targetAttribute}`}
          options={[{ value: '', label: 'Choose an attribute' }, ...sourceAttributes.filter(Boolean)]}
          value={source}
          onChange={onChange}
          isDisabled={isDisabled}
        />
        {warnings.length > 0 && (
          <ul className="mt-1 text-bar text-warn wrap-anywhere">
            {warnings.map(warning => (
              <li key={warning}>{warning}</li>
            ))}
          </ul>
        )}
      </td>
    </tr>
  );
}
