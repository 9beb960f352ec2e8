/*
 * Lists the saved models with their age and number of access patterns, and lets the user open or
 * remove them. The list is not kept in state: it is read from the saved models on each render, and
 * a change of modelListVersion causes the next one. Removing a model returns a function that
 * restores it, which is then offered to the user.
 */
import { useSyncExternalStore } from 'react';
import { notifyError } from '../../state/Notifications';
import { Badge, Button, firstClick } from '../../ui';
import {
  deleteSavedModel,
  listSavedModels,
  loadModelQueries,
  modelListVersion,
  type SavedModel,
  showSavedModel,
} from '../model';
import { offer } from '../offer';
import { ageText } from './ageText';
import { DesignerHomeSection } from './DesignerHomeSection';
import { type SimpleColumn, SimpleTable } from './SimpleTable';

const SHOWN_MODELS = 10;

/** The user's own models, the one that was changed last first. Without any there is no section. */
export function RecentModelsSection({ tabKey }: { tabKey: string }) {
  // The value is not used; the subscription is there to render again when the list changes. It has
  // to stay above the early return, as hooks must run on every render.
  useSyncExternalStore(modelListVersion.subscribe, modelListVersion.getState);
  // The cut relies on the order of listSavedModels, as nothing is sorted here. Of 12 saved models
  // the last two are not shown.
  const models = listSavedModels().slice(0, SHOWN_MODELS);
  if (models.length === 0) return null;

  const columns: SimpleColumn<SavedModel>[] = [
    {
      id: 'name',
      header: 'Model Name',
      className: 'font-medium wrap-anywhere',
      cell: ({ name }) => name,
    },
    { id: 'age', header: 'Updated At', className: 'text-faint', cell: ({ state }) => ageText(state) },
    { id: 'patterns', header: 'Access Patterns', cell: ({ name }) => <PatternCount modelName={name} /> },
    {
      id: 'actions',
      header: '',
      className: 'whitespace-nowrap text-right',
      cell: ({ name }) => (
        <span className="inline-flex gap-2">
          <Button size="xs" aria-label={`Import model ${name}`} onClick={() => showSavedModel(tabKey, name)}>
            Import
          </Button>
          <Button
            size="xs"
            variant="ghost"
            aria-label={`Remove model ${name}`}
            onClick={firstClick(() => remove(name))}
          >
            Remove
          </Button>
        </span>
      ),
    },
  ];
  return (
    <DesignerHomeSection title="Recently edited models" description="Models you have previously edited appear here.">
      <SimpleTable aria-label="Recently edited models" columns={columns} rows={models} rowKey={({ name }) => name} />
    </DesignerHomeSection>
  );
}

/** It goes at once, with days of work perhaps. */
function remove(name: string): void {
  // Only this function can undo the removal here, so it is held by the offer below. Restoring may
  // fail, which is reported rather than thrown into the click.
  const restore = deleteSavedModel(name);
  function bringBack(): void {
    try {
      restore();
    } catch (failure) {
      notifyError(failure, 'The model was not brought back');
    }
  }
  offer(`Model "${name}" was removed.`, 'Bring it back', bringBack, `removed-model-${name}`);
}

/**
 * Reads the queries of the model on each render just to count them; a count of 0 is shown too, in
 * gray.
 */
function PatternCount({ modelName }: { modelName: string }) {
  const count = loadModelQueries(modelName).length;
  return <Badge color={count > 0 ? 'brand' : 'gray'}>{count}</Badge>;
}
