import { InspectionModal } from './InspectionModal';
import { JsonPathInspector, type JsonPathInspectorProps } from './JsonPathInspector';

/** Lists the paths of an item for as long as it is drawn. */
export function JsonPathInspectorModal({ onClose, ...inspector }: JsonPathInspectorProps & { onClose: () => void }) {
  return (
    <InspectionModal title="Explore JSON paths" onClose={onClose} className="sm:w-[min(1100px,95vw)]">
      <JsonPathInspector {...inspector} />
    </InspectionModal>
  );
}
