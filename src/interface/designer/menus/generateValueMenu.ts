/*
 * Builds a submenu with one entry for each value generator. Choosing one loads the sample data
 * library, makes a cell and writes it into the row that was hit.
 */
import Dices from 'lucide-react/icons/dices';
import { notifyError } from '../../state/Notifications';
import type { MenuEntry } from '../../ui';
import { updateCell } from '../model';
import type { CellTarget } from './types';
import { loadFaker, VALUE_GENERATORS, type ValueGenerator } from './valueGenerators';

export function generateValueMenu(target: CellTarget): MenuEntry {
  return {
    id: 'generate-value',
    label: 'Generate Value',
    icon: Dices,
    items: VALUE_GENERATORS.map(generator => ({
      id: `generate-${generator.label}`,
      label: generator.label,
      // The promise is not awaited by the menu, so the catch here covers loading, generating and
      // editing alike.
      onSelect: () => void fillIn(target, generator).catch(error => notifyError(error, 'No value was generated')),
    })),
  };
}

async function fillIn({ store, row, attribute }: CellTarget, { generate }: ValueGenerator): Promise<void> {
  // The library is awaited even for generators that do not use it. The cell is complete before the
  // edit starts, so a failure up to here changes nothing in the model.
  const cell = generate(await loadFaker());
  store.edit(model => updateCell(model, { rowId: row.__id, attribute, cell }));
}
