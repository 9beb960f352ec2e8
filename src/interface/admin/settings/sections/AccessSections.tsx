/*
 * Defines the settings sections for replicas, tags and the resource-based policy. Each takes what
 * the table has from the snapshot, draws an editor for it and passes edits to onEdit under one
 * member of the draft. The replica and policy editors are fed from the draft, with a fallback
 * while it has no such member; the tags editor keeps its own rows and starts from the snapshot.
 */
import { MAX_TAGS } from '../../../../shared/tableSettings/limits';
import { countOf } from '../../../../shared/text/countOf';
import { HelperText, SectionCard } from '../../../ui';
import { ReplicasEditor } from '../editors/ReplicasEditor';
import { ResourcePolicyEditor } from '../editors/ResourcePolicyEditor';
import { TagsEditor } from '../editors/TagsEditor';
import { type SettingsSectionProps, sectionOf } from './SectionProps';

/**
 * The members of the draft that ReplicasSection reads: its own updates, and the two settings that
 * it hands to the editor as context.
 */
const REPLICA_MEMBERS = ['replicaUpdates', 'streams', 'billingMode'] as const;

export const ReplicasSection = sectionOf(REPLICA_MEMBERS, (props: SettingsSectionProps) => {
  const { snapshot, draft, isReadOnly, onEdit } = props;
  // Billing mode and streams are fallbacks here. A drafted value goes first, so the editor sees
  // the table as it would be with the pending edits.
  const { replicas, billingMode, streams } = snapshot;
  // Ends in a comma and a space because the number of replicas follows; without a version the
  // number stands alone.
  const version = replicas.globalTableVersion ? `Global table ${replicas.globalTableVersion}, ` : '';
  return (
    <SectionCard
      kicker="Global tables"
      title="Replicas"
      aside={`${version}${countOf(replicas.replicas.length, 'replica')}`}
    >
      <ReplicasEditor
        replicas={replicas}
        updates={draft.replicaUpdates ?? { create: [], delete: [] }}
        context={{ streams: draft.streams ?? streams, billingMode: draft.billingMode ?? billingMode }}
        isDisabled={isReadOnly}
        onChange={replicaUpdates => onEdit({ replicaUpdates })}
      />
      <HelperText className="mt-3">
        Each replica is a full copy of the table in another Region with replicated writes billed there. DynamoDB adds or
        removes one replica per UpdateTable call, so pending replica changes run one after another, after every other
        setting, and can take minutes to hours while the table is copied.
      </HelperText>
    </SectionCard>
  );
});

/**
 * Names no members and does not read the draft, since the unsaved rows live in the state of
 * TagsEditor.
 */
export const TagsSection = sectionOf([], ({ snapshot, isReadOnly, onEdit }: SettingsSectionProps) => {
  // The tags that the table has now, so the count in the corner does not move while rows are added
  // or removed.
  const { tags } = snapshot.tags;
  return (
    <SectionCard kicker="Cost allocation" title="Tags" aside={`${tags.length} of ${MAX_TAGS} tags`}>
      <TagsEditor tags={tags} isDisabled={isReadOnly} onChange={changes => onEdit({ tags: changes })} />
      <HelperText className="mt-3">
        Keys are 1-128 characters, values up to 256; the aws: prefix is reserved. Changed tags are sent in one
        TagResource call and removed keys in one UntagResource call.
      </HelperText>
    </SectionCard>
  );
});

export const PolicySection = sectionOf(['resourcePolicy'], (props: SettingsSectionProps) => {
  const { snapshot, draft, isReadOnly, onEdit } = props;
  const { resourcePolicy } = snapshot;
  // An unavailable policy falls back to an empty object, which leaves both values undefined, and
  // the corner then reads "No policy attached".
  const { policy, revisionId } = resourcePolicy.available ? resourcePolicy : {};
  const attached = revisionId ? `Attached, revision ${revisionId}` : 'Attached';
  return (
    <SectionCard
      kicker="Access control"
      title="Resource-based policy"
      aside={policy === undefined ? 'No policy attached' : attached}
    >
      <ResourcePolicyEditor
        policy={resourcePolicy}
        draft={draft.resourcePolicy ?? { policy: '' }}
        isDisabled={isReadOnly}
        onChange={changes => onEdit({ resourcePolicy: changes })}
      />
      <HelperText className="mt-3">
        An IAM policy document (JSON, up to 20 KB) that grants other principals access to this table. Saving replaces
        the whole document; the save fails if someone changed it meanwhile.
      </HelperText>
    </SectionCard>
  );
});
