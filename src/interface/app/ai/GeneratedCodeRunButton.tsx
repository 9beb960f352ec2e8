/*
 * Puts a popover with a warning between the Run button and the run, so that `onRun` needs a second
 * click.
 */
import Play from 'lucide-react/icons/play';
import { Button, Popover } from '../../ui';

export interface GeneratedCodeRunButtonProps {
  /**
   * Disables the button inside the popover too, as that may already be open when new code is
   * requested.
   */
  isLoading: boolean;
  onRun: () => void;
}

/** Runs code that nobody has checked yet, after a warning. */
export function GeneratedCodeRunButton({ isLoading, onRun }: GeneratedCodeRunButtonProps) {
  return (
    <Popover
      aria-label="Run generated code"
      content={close => (
        <div className="flex flex-col items-start gap-3">
          <p>
            Running this code may modify your data and <strong>delete</strong> items. This operation is{' '}
            <strong>irreversible</strong>. Before running, please double-check the generated code.
          </p>
          <p>Use at your own risk.</p>
          <Button
            variant="danger"
            icon={Play}
            isDisabled={isLoading}
            onClick={() => {
              // Closes before the run begins, because the caller takes this whole component away
              // while code is running.
              close();
              onRun();
            }}
          >
            Run anyway
          </Button>
        </div>
      )}
    >
      <Button icon={Play} isDisabled={isLoading}>
        Run
      </Button>
    </Popover>
  );
}
