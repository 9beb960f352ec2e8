/*
 * Lists the global, local and still pending indexes of a table, and collects which ones to create
 * or delete. Nothing is sent from here: `change` puts a new list into the pending updates and
 * passes them to onEdit, and the rows are drawn from the updates that come back as a prop. The
 * only state kept here is the snapshot over which the form for a new index was opened.
 */
import Plus from 'lucide-react/icons/plus';
import { useState } from 'react';
import type { TableSettingsDraft, TableSettingsSnapshot } from '../../../../shared/protocol/tableSettings';
import { MAX_GLOBAL_INDEXES } from '../../../../shared/tableSettings/limits';
import { Button, HelperText, SectionCard } from '../../../ui';
import { GsiDraftForm } from '../editors/GsiDraftForm';
import { IndexRow, PendingIndexRow } from '../editors/IndexRows';
import { ResourceList } from '../editors/pieces';
import { type SettingsSectionProps, sectionOf } from './SectionProps';

export interface IndexesSectionProps extends SettingsSectionProps {
  /**
   * Always present here, unlike the member of the draft, because both of its lists are searched
   * and spread without a check.
   */
  updates: NonNullable<TableSettingsDraft['globalSecondaryIndexUpdates']>;
  /** The index that the query of the table's tab uses. */
  activeIndexName: string | undefined;
  /** Tells whether the user has begun to describe a new index, and not added it yet. */
  onFillIndex: (isFilled: boolean) => void;
}

/**
 * The members of the draft that matter here: the index updates, and the billing mode that is
 * passed to the form.
 */
const MEMBERS = ['globalSecondaryIndexUpdates', 'billingMode'] as const;

export const IndexesSection = sectionOf(MEMBERS, (props: IndexesSectionProps) => {
  const { snapshot, draft, updates, activeIndexName, isReadOnly, onEdit, onFillIndex } = props;
  // Once the settings are saved or read again, the form is closed.
  const [formOpenedOver, setFormOpenedOver] = useState<TableSettingsSnapshot>();
  const { global, local } = snapshot.indexes;
  // Replaces one list and keeps the other. Each call starts from the updates of this render, so a
  // second call in the same handler would not contain the change of the first.
  const change = (changes: Partial<typeof updates>) =>
    onEdit({ globalSecondaryIndexUpdates: { ...updates, ...changes } });
  // An index marked for deletion gives up its name, while local indexes and those still to be
  // created keep theirs.
  const remaining = global.filter(({ indexName }) => !updates.delete.includes(indexName));
  // With global indexes A and B, A marked for deletion, a local index L and a pending C, the taken
  // names are B, L and C.
  const takenNames = [...remaining, ...local, ...updates.create].map(({ indexName }) => indexName);

  // Marks an index for deletion, or takes the mark off again: with ["a"] pending, toggling "b"
  // gives ["a", "b"], and toggling "a" after that gives ["b"]. Both ways build a new array, so the
  // one in the props is not altered.
  function toggleDelete(name: string): void {
    const isDeleted = updates.delete.includes(name);
    change({ delete: isDeleted ? updates.delete.filter(other => other !== name) : [...updates.delete, name] });
  }

  return (
    <SectionCard
      kicker="Query patterns"
      title="Indexes"
      aside={`${global.length} of ${MAX_GLOBAL_INDEXES} GSIs, ${local.length} ${local.length === 1 ? 'LSI' : 'LSIs'}`}
    >
      <div className="flex flex-col items-start gap-3 *:w-full">
        {global.length + local.length + updates.create.length === 0 ? (
          <HelperText>This table has no secondary indexes yet.</HelperText>
        ) : (
          <ResourceList>
            {global.map(index => {
              const { indexName } = index;
              // A marked index stays in the list, so that its row can take the mark off again.
              // Local indexes get neither a mark nor a toggle, as they cannot be deleted on their
              // own.
              const isPendingDelete = updates.delete.includes(indexName);
              return (
                <IndexRow
                  key={indexName}
                  index={index}
                  kind="GSI"
                  isPendingDelete={isPendingDelete}
                  warning={
                    isPendingDelete &&
                    indexName === activeIndexName &&
                    `The current tab's query uses ${indexName}. After deletion that query will fail until you pick another index.`
                  }
                  isDisabled={isReadOnly}
                  onToggleDelete={() => toggleDelete(indexName)}
                />
              );
            })}
            {local.map(index => (
              <IndexRow key={index.indexName} index={index} kind="LSI" isDisabled={isReadOnly} />
            ))}
            {updates.create.map(index => (
              <PendingIndexRow
                key={index.indexName}
                draft={index}
                isDisabled={isReadOnly}
                onRemove={() => change({ create: updates.create.filter(other => other !== index) })}
              />
            ))}
          </ResourceList>
        )}
        {formOpenedOver === snapshot ? (
          <GsiDraftForm
            billingMode={draft.billingMode ?? snapshot.billingMode}
            attributeDefinitions={snapshot.attributeDefinitions}
            takenNames={takenNames}
            isDisabled={isReadOnly}
            onAdd={index => {
              // Appended at the end, so pending indexes are listed in the order in which they were
              // added.
              change({ create: [...updates.create, index] });
              // Undefined equals no snapshot, so the form gives way to the "Add index" button. The
              // comparison is by identity, which is why a new snapshot object closes the form even
              // if its content is the same.
              setFormOpenedOver(undefined);
            }}
            onCancel={() => setFormOpenedOver(undefined)}
            onFill={onFillIndex}
          />
        ) : (
          <Button
            size="xs"
            iconLeading={Plus}
            className="w-auto!"
            isDisabled={isReadOnly}
            onClick={() => setFormOpenedOver(snapshot)}
          >
            Add index
          </Button>
        )}
        <HelperText>
          DynamoDB creates or deletes one global secondary index per UpdateTable call and backfills new indexes from the
          whole table, so pending index changes run one after another and can take minutes to hours on large tables.
          Local secondary indexes are fixed when the table is created.
        </HelperText>
      </div>
    </SectionCard>
  );
});
