/*
 * Builds the sections of the settings page from snapshot and draft and hands them to
 * SectionedPage, which lays them out. The comparison of the two is made anew on each render and
 * sets the marks in the side list. A section whose part of the draft is absent gets falsy content,
 * and SectionedPage then leaves it out of both the list and the page. The review section comes
 * last and takes its mark from the preview and the open confirmations instead of from changes.
 */
import type { TableSettingsDraft, TableSettingsProgress } from '../../../../shared/protocol/tableSettings';
import { changedSettings } from '../draft/changedSettings';
import { draftFromTableSettings } from '../draft/draftFromTableSettings';
import { PolicySection, ReplicasSection, TagsSection } from '../sections/AccessSections';
import { IndexesSection, type IndexesSectionProps } from '../sections/IndexesSection';
import { LifecycleSection } from '../sections/LifecycleSection';
import { PricingSection } from '../sections/PricingSection';
import type { SettingsSectionProps } from '../sections/SectionProps';
import { shownCapacity, ThroughputSection } from '../sections/ThroughputSection';
import { PageHeader } from './PageHeader';
import { type Preview, ReviewSection } from './ReviewSection';
import { type PageSection, SectionedPage } from './SectionedPage';
import type { Confirmations } from './useConfirmations';

export interface SettingsPageProps
  extends SettingsSectionProps,
    Pick<IndexesSectionProps, 'activeIndexName' | 'onFillIndex'> {
  preview: Preview;
  given: Confirmations;
  /** Of a save that is running. */
  progress: TableSettingsProgress | undefined;
  onReload: () => void;
}

/** All settings of the table, and at the end what a save would do. */
export function SettingsPage(props: SettingsPageProps) {
  // What remains in `section` is spread into the settings sections as a whole, so a prop added to
  // SettingsSectionProps reaches them without a change here.
  const { preview, given, progress, activeIndexName, onFillIndex, onReload, ...section } = props;
  const { snapshot, draft } = section;
  const changes = changedSettings(snapshot, draft);
  // The draft as it would be without any edits. It has the same shape as `draft`, which lets
  // throughputOf be applied to both.
  const seed = draftFromTableSettings(snapshot);
  // Compares by value through JSON, since equal objects need not be the same object. The order of
  // entries and keys counts, while a key holding undefined equals a missing one.
  const throughputOf = ({ table, globalSecondaryIndexes }: TableSettingsDraft) =>
    JSON.stringify([table, globalSecondaryIndexes]);
  // Gives 'changed' as soon as one part is defined, otherwise false. The test is against undefined
  // and not for truthiness, so a setting changed to false still counts: mark(undefined, false) is
  // 'changed', mark(undefined, undefined) is false.
  const mark = (...parts: unknown[]): PageSection['mark'] => parts.some(part => part !== undefined) && 'changed';
  // Either a problem with the plan or a confirmation still to be given puts the mark on Review.
  const needsAttention = preview.problem !== undefined || given.missing > 0;
  // The order here is the order on the page and in the side list. PageHeader is part of the first
  // section, so it scrolls away with the pricing.
  const sections: PageSection[] = [
    {
      id: 'pricing',
      title: 'Pricing',
      mark: mark(changes.billingMode, changes.tableClass),
      content: (
        <>
          <PageHeader snapshot={snapshot} isSaving={progress !== undefined} onReload={onReload} />
          <PricingSection {...section} />
        </>
      ),
    },
    {
      id: 'lifecycle',
      title: 'Data lifecycle',
      mark: mark(changes.deletionProtectionEnabled, changes.pointInTimeRecovery, changes.streams, changes.timeToLive),
      content: <LifecycleSection {...section} />,
    },
    {
      id: 'throughput',
      title: 'Throughput',
      mark: throughputOf(draft) !== throughputOf(seed) && 'changed',
      content: Object.values(shownCapacity(section)).includes(true) && <ThroughputSection {...section} />,
    },
    {
      id: 'indexes',
      title: 'Indexes',
      mark: mark(changes.globalSecondaryIndexUpdates),
      content: draft.globalSecondaryIndexUpdates && (
        <IndexesSection
          {...section}
          updates={draft.globalSecondaryIndexUpdates}
          activeIndexName={activeIndexName}
          onFillIndex={onFillIndex}
        />
      ),
    },
    {
      id: 'replicas',
      title: 'Replicas',
      mark: mark(changes.replicaUpdates),
      content: draft.replicaUpdates && <ReplicasSection {...section} />,
    },
    { id: 'tags', title: 'Tags', mark: mark(changes.tags), content: draft.tags && <TagsSection {...section} /> },
    {
      id: 'policy',
      title: 'Access policy',
      mark: mark(changes.resourcePolicy),
      content: draft.resourcePolicy && <PolicySection {...section} />,
    },
    {
      id: 'review',
      title: 'Review',
      mark: needsAttention && 'needs attention',
      content: (
        <ReviewSection
          preview={preview}
          given={given}
          progress={progress}
          billingMode={draft.billingMode ?? snapshot.billingMode}
        />
      ),
    },
  ];
  // The id must match that of the review section above. SectionedPage scrolls when `leadTo`
  // changes, so the start of a save leads there once; later progress reports pass the same string
  // and do not pull the user back.
  return (
    <SectionedPage label="Sections of the settings" sections={sections} leadTo={progress ? 'review' : undefined} />
  );
}
