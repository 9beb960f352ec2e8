/*
 * Lists the new table's global secondary indexes as cards and adds further ones. Cards change the
 * table themselves through the onChange passed down; addIndex is already a table change and is
 * handed over uncalled.
 */
import { MAX_GLOBAL_INDEXES } from '../../../../shared/tableSettings/limits';
import { Button, SectionCard } from '../../../ui';
import { addIndex } from '../table/NewTable';
import { GlobalSecondaryIndexCard } from './GlobalSecondaryIndexCard';
import type { SectionProps } from './SectionProps';

export function IndexesSection({ table, onChange }: SectionProps) {
  // Cards are keyed by id, so removing one does not move another's input state; the number shown
  // is the position plus 1.
  return (
    <SectionCard
      kicker="Query patterns"
      title="Global secondary indexes"
      aside={`${table.gsis.length} of ${MAX_GLOBAL_INDEXES}`}
    >
      <div className="flex flex-col gap-3">
        {table.gsis.map((index, position) => (
          <GlobalSecondaryIndexCard
            key={index.id}
            index={index}
            position={position + 1}
            table={table}
            onChange={onChange}
          />
        ))}
        <Button fullWidth onClick={() => onChange(addIndex)}>
          + Add Global Secondary Index
        </Button>
      </div>
    </SectionCard>
  );
}
