import { InspectionModal } from './InspectionModal';
import { ItemDiffView, type ItemDiffViewProps } from './ItemDiffView';

/** Compares two items for as long as it is drawn. */
export function ItemDiffModal({ onClose, ...items }: ItemDiffViewProps & { onClose: () => void }) {
  return (
    <InspectionModal title="Visual item diff" onClose={onClose} className="sm:w-[min(1200px,95vw)]">
      <ItemDiffView {...items} />
    </InspectionModal>
  );
}
