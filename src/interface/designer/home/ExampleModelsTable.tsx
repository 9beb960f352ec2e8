/*
 * Lists the built-in example models in a table and opens the chosen one in the given tab. The name
 * serves as the row key, so it has to be unique among the examples.
 */
import { notifyError } from '../../state/Notifications';
import { Button } from '../../ui';
import { importModelState } from '../files';
import { showModel } from '../model';
import { EXAMPLE_MODELS, type ExampleModel } from './examples';
import { type SimpleColumn, SimpleTable } from './SimpleTable';

export function ExampleModelsTable({ tabKey }: { tabKey: string }) {
  function open({ model }: ExampleModel): void {
    try {
      // The import runs before showModel is called, so an example that fails to import leaves the
      // tab as it was. Either failure ends in a notification.
      showModel(tabKey, importModelState(model));
    } catch (failure) {
      notifyError(failure, 'The example was not opened');
    }
  }

  const columns: SimpleColumn<ExampleModel>[] = [
    {
      id: 'name',
      header: 'Model Name',
      className: 'whitespace-nowrap font-medium',
      cell: ({ name }) => name,
    },
    { id: 'description', header: 'Description', className: 'text-faint', cell: ({ description }) => description },
    {
      id: 'actions',
      header: '',
      className: 'text-right',
      cell: example => (
        <Button size="xs" aria-label={`Import ${example.name}`} onClick={() => open(example)}>
          Import
        </Button>
      ),
    },
  ];
  return (
    <SimpleTable aria-label="Example models" columns={columns} rows={EXAMPLE_MODELS} rowKey={({ name }) => name} />
  );
}
