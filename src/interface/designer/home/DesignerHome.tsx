/*
 * Offers the ways to put a model into the tab given by tabKey. A new model goes from the dialog
 * through create to showModel, and a file goes through importModelFile. The two sections below
 * list saved and example models and open them in the same tab. The only state kept here is whether
 * the dialog is open.
 */
import FileUp from 'lucide-react/icons/file-up';
import LayoutTemplate from 'lucide-react/icons/layout-template';
import Plus from 'lucide-react/icons/plus';
import { useState } from 'react';
import { notifyError } from '../../state/Notifications';
import { Button, EmptyState } from '../../ui';
import { NewModelModal } from '../dialogs/NewModelModal';
import { createDesignerModel, isModelNameTaken, type NewModel, showModel } from '../model';
import { importModelFile } from '../toolbar/importModelFile';
import { DesignerHomeSection } from './DesignerHomeSection';
import { ExampleModelsTable } from './ExampleModelsTable';
import { RecentModelsSection } from './RecentModelsSection';

/** Where a model begins: a new one, a file, one of the user's own or an example. */
export function DesignerHome({ tabKey }: { tabKey: string }) {
  const [isNewModelOpen, setNewModelOpen] = useState(false);

  // The result tells the dialog whether a model was made: false means that the name was refused
  // and the tab is unchanged.
  function create(model: NewModel): boolean {
    const { modelName } = model;
    // Checked before the model is created, because saved models are loaded and deleted by their
    // name alone, and two with the same name could not be told apart.
    if (isModelNameTaken(modelName)) {
      notifyError(
        `A model named "${modelName}" already exists. Open it from "Recently edited models" or choose another name.`,
      );
      return false;
    }
    showModel(tabKey, createDesignerModel(model));
    return true;
  }

  // The dialog is mounted only while it is open, so what it holds in its own state is gone once it
  // closes.
  return (
    <div className="min-h-0 flex-1 overflow-y-auto">
      <div className="mx-auto flex max-w-4xl flex-col gap-8 px-6 py-8">
        <EmptyState
          icon={LayoutTemplate}
          title="Single-Table Designer for DynamoDB"
          description="Create, design and manage your DynamoDB models."
          actions={
            <>
              <Button variant="accent" icon={Plus} onClick={() => setNewModelOpen(true)}>
                Create a new model
              </Button>
              <Button icon={FileUp} onClick={() => void importModelFile(tabKey)}>
                Import existing model
              </Button>
            </>
          }
        />
        <RecentModelsSection tabKey={tabKey} />
        <DesignerHomeSection
          title="Example models"
          description="Not sure where to start? Explore example models designed by AWS specialists."
        >
          <ExampleModelsTable tabKey={tabKey} />
        </DesignerHomeSection>
      </div>
      {isNewModelOpen && <NewModelModal isVisible onClose={() => setNewModelOpen(false)} onCreate={create} />}
    </div>
  );
}
