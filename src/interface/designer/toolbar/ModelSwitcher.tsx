/*
 * Shows the name of the open model in a list of the saved ones and opens the one that is chosen.
 * The result is notified either way.
 */
import { notifyError, notifySuccess } from '../../state/Notifications';
import { NativeSelect } from '../../ui';
import { listSavedModels, showSavedModel } from '../model';

interface ModelSwitcherProps {
  tabKey: string;
  modelName: string;
}

/** Names the open model and opens another. */
export function ModelSwitcher({ tabKey, modelName }: ModelSwitcherProps) {
  // Read at every render. An open model that is not among the saved ones is put first, since the
  // list must contain the selected value.
  const saved = listSavedModels().map(({ name }) => name);

  function open(name: string): void {
    if (name === modelName) return;
    // The list may be older than the store of models, so a name that can no longer be opened ends
    // in an error message.
    if (showSavedModel(tabKey, name)) notifySuccess(`Switched to model "${name}".`);
    else notifyError(`Model "${name}" is not saved in this designer.`);
  }

  return (
    <span className="ml-auto flex items-center gap-2 text-bar text-soft" title="Model currently open in the designer">
      Model:
      <NativeSelect
        aria-label="Active model"
        size="xs"
        className="max-w-60"
        options={saved.includes(modelName) ? saved : [modelName, ...saved]}
        value={modelName}
        onChange={open}
      />
    </span>
  );
}
