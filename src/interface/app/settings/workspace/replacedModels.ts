import { earlierName } from '../../../utils/earlierName';
import { pageStorage } from '../../../utils/pageStorage';
import { readDesignerModel } from '../../../utils/storage/designerModels';
import { storedNames } from '../../../utils/storage/storedEntries';
import type { WorkspaceFile } from './workspaceFile';

/** The user's own models that those of a file would replace, each with a free name under which it can stay. */
export function replacedModels(models: WorkspaceFile['designer']['models']): [name: string, freeName: string][] {
  const taken = new Set([...storedNames(pageStorage.designerModel), ...Object.keys(models)]);
  return Object.entries(models).flatMap(([name, added]) => {
    const own = readDesignerModel(name);
    if (!own || JSON.stringify(own) === JSON.stringify(added)) return [];
    const freeName = earlierName(name, other => taken.has(other));
    taken.add(freeName);
    return [[name, freeName]];
  });
}
