/*
 * Shows a dialog that asks how many items of a table to scan and starts the inference of a model
 * from them. The count is checked anew on each render, and the result decides both the error under
 * the field and whether the work may start. The dialog does no scanning itself: it hands its state
 * setter and its close callback to inferTableModel, which reports progress through the first and
 * calls the second once the model is open. While a run is going on, the field is locked and a
 * progress bar appears.
 */
import { useContext, useState } from 'react';
import type { TableDialogProps } from '../../state/dialogs';
import { TabsContext } from '../../state/tabs';
import { Button, FormField, Input, ModalBase, ModalBody, ModalFooter, ProgressBar, Spinner } from '../../ui';
import { inferTableModel, NO_INFERENCE } from './inferTableModel';

/**
 * The limits are inclusive: 1 and 10,000 pass, 0 and 10,001 are refused.
 */
const DEFAULT_COUNT = 25;
const MAX_COUNT = 10_000;

/** Makes a model of a live table. The work goes on when the dialog is closed. */
export function InferTableModelModal({ tablePath, isVisible, onClose }: TableDialogProps) {
  const tabs = useContext(TabsContext.storeContext);
  // The field is parsed as a whole number, so "12.7" gives 12. Text without a leading number gives
  // NaN, which is stored as 0; the field shows that as blank and problemOf refuses it.
  const [count, setCount] = useState(DEFAULT_COUNT);
  const [{ isRunning, percent, message }, setInference] = useState(NO_INFERENCE);
  const problem = problemOf(count);
  // Reached from the button and from submitting the dialog. The disabled button stops only clicks,
  // so the same conditions are checked again here.
  const start = () => {
    if (!problem && !isRunning)
      inferTableModel({ tablePath, limit: count, tabs, onChange: setInference, onOpened: onClose });
  };
  return (
    <ModalBase
      isVisible={isVisible}
      onClose={onClose}
      onSubmit={start}
      modalTitle="Infer Table Model"
      noContentOverflow
      content={() => (
        <ModalBody>
          <p>
            Sorvanta will scan a portion of the table and infer the single-table model based out of. Imported model will
            be opened in the Single-table modeller.
          </p>
          <FormField
            label="Items to scan"
            hint="How many items should be scanned from the table to infer the model."
            error={!isRunning && problem}
          >
            <Input
              autoFocus
              type="number"
              placeholder="Count of items to be scanned"
              aria-label="Count of items to be scanned"
              value={count === 0 ? '' : String(count)}
              onChange={text => setCount(Number.parseInt(text, 10) || 0)}
              isDisabled={isRunning}
              isInvalid={problem !== undefined}
              inputProps={{ min: 1, max: MAX_COUNT }}
            />
          </FormField>
          {isRunning && (
            <>
              <ProgressBar label="Infer Table Model" value={percent} />
              <div role="status" className="flex items-center gap-2 tabular-nums">
                <Spinner />
                {message}
              </div>
            </>
          )}
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter>
          <Button isDisabled={isRunning} onClick={onClose}>
            Cancel
          </Button>
          <Button
            variant="accent"
            otherTexts={['Import table model']}
            isDisabled={problem !== undefined}
            isLoading={isRunning}
            onClick={start}
          >
            {isRunning ? 'In progress...' : 'Import table model'}
          </Button>
        </ModalFooter>
      )}
    />
  );
}

/**
 * The min and max of the input are only hints to the browser, and typed numbers can lie outside
 * them. This check is what keeps such counts from being sent.
 */
function problemOf(count: number): string | undefined {
  if (count < 1) return 'Enter how many items to scan (a whole number of at least 1).';
  return count > MAX_COUNT ? `Scan at most ${MAX_COUNT.toLocaleString()} items.` : undefined;
}
