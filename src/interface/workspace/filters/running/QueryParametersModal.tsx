/*
 * Shows an input for each parameter of a query and hands the values to onRun. Only what is typed
 * is kept as state; the values shown are worked out anew in each render from the last used ones
 * with the typed ones laid over them. Running and closing both empty that state, so old entries
 * don't return when the dialog is shown again.
 */
import { useState } from 'react';
import { Button, Input, ModalBase, ModalBody, ModalFooter } from '../../../ui';
import { initialParameterValues } from '../../query/parameters/rememberedParameters';
import type { ParameterValues } from '../../query/parameters/substituteParameters';

interface QueryParametersModalProps {
  isVisible: boolean;
  /** Their names. */
  parameters: readonly string[];
  lastUsedValues: ParameterValues;
  queryName?: string | undefined;
  onRun: (values: ParameterValues) => void;
  onClose: () => void;
}

/** Asks for the values that a query leaves open. */
export function QueryParametersModal({
  isVisible,
  parameters,
  lastUsedValues,
  queryName,
  onRun,
  onClose,
}: QueryParametersModalProps) {
  const [entered, setEntered] = useState<ParameterValues>({});
  // Typed values are spread last and win: with { id: '1' } used last and { id: '2' } entered, '2'
  // is passed on. An input that was emptied counts as entered too.
  const values = initialParameterValues(parameters, { ...lastUsedValues, ...entered });

  function close() {
    setEntered({});
    onClose();
  }
  // The values were worked out in this render, so emptying the state first takes nothing from
  // them. Hiding the dialog after a run is left to the owner, as onClose is not called here.
  function run() {
    setEntered({});
    onRun(values);
  }

  return (
    <ModalBase
      isVisible={isVisible}
      modalTitle={queryName ? `Parameters for "${queryName}"` : 'Query parameters'}
      onClose={close}
      onSubmit={run}
      content={() => (
        <ModalBody>
          <p>
            This query has {parameters.length} parameter{parameters.length === 1 ? '' : 's'}. Values are substituted for
            the run only; the query keeps its placeholders.
          </p>
          {parameters.map(name => (
            <div key={name} className="flex flex-col gap-1">
              <span aria-hidden className="font-code text-bar text-normal">{`{{${name}}}`}</span>
              <Input
                aria-label={`Value for ${name}`}
                placeholder={`Value for {{${name}}}`}
                value={values[name]}
                onChange={value => setEntered({ ...entered, [name]: value })}
                onFocus={event => event.target.select()}
              />
            </div>
          ))}
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter>
          <Button onClick={close}>Cancel</Button>
          <Button variant="accent" onClick={run}>
            Run
          </Button>
        </ModalFooter>
      )}
    />
  );
}
