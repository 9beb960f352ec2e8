/*
 * The form for a new scheduled export. Its fields are kept as a draft of plain text and checked as
 * a whole only on submit, when validateScheduleForm returns either a problem or the schedule to
 * add. Problems from validation, from the directory dialog and from the request share one callout.
 * The draft is dropped when the form closes, after saving or by Cancel, but survives a failed
 * attempt.
 */
import { type FormEvent, useMemo, useState } from 'react';
import { safeErrorMessage } from '../../platform/safeErrors';
import { getAllTables, TabsContext } from '../../state/tabs';
import { Button, ButtonRow, Callout, FormField, Input, NativeSelect } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { useDraft } from '../../utils/useDraft';
import { CadenceFields } from './CadenceFields';
import { chooseExportDirectory } from './chooseExportDirectory';
import { EMPTY_SCHEDULE, type ScheduleFormState, validateScheduleForm } from './scheduleForm';
import { scheduleTableOptions } from './scheduleTableOptions';
import type { ScheduledExports } from './useScheduledExports';

export interface ScheduleFormProps {
  /**
   * Resolves to the text of a failure, or to nothing when the schedule was added.
   */
  request: ScheduledExports['request'];
  /** When the schedule is made, or the user no longer wants it. */
  onClose: () => void;
}

/** Asks for everything that a new schedule needs. */
export function ScheduleForm({ request, onClose }: ScheduleFormProps) {
  const tables = useStoreSelector(TabsContext, getAllTables);
  // Memoized because the form renders at each keystroke while the tables rarely change.
  const options = useMemo(() => scheduleTableOptions(tables), [tables]);
  const [form, setForm, forgetForm] = useDraft('schedule', () => EMPTY_SCHEDULE);
  // The latest problem only. It goes away with the next edit.
  const [problem, setProblem] = useState<string>();
  // True while the request is on its way. Cancel is disabled for that time, so the form cannot
  // close under a running save.
  const [isSaving, setSaving] = useState(false);
  // The first table may come later than the form, and stays chosen when others come before it.
  if (!form.tablePath && options[0]) setForm({ ...form, tablePath: options[0].value });

  // All fields edit the form through this, so that an old problem never stays beside changed
  // input.
  function change(changes: Partial<ScheduleFormState>): void {
    setProblem(undefined);
    // Merges into the state of that moment and not into the form of this render. Otherwise a
    // directory that is chosen slowly would undo what was typed while the dialog was open.
    setForm(before => ({ ...before, ...changes }));
  }
  // Used by Cancel and after a successful save. The draft has to go, or the next new schedule
  // would start with these values.
  function close(): void {
    forgetForm();
    onClose();
  }
  async function chooseDirectory(): Promise<void> {
    try {
      const directory = await chooseExportDirectory();
      // No directory means that nothing was chosen; the typed one then stays, and so does any
      // problem on display.
      if (directory) change({ directory });
    } catch (failure) {
      setProblem(safeErrorMessage(failure));
    }
  }
  async function save(event: FormEvent): Promise<void> {
    // Keeps the browser from submitting the form itself, which would load the page anew.
    event.preventDefault();
    // A second submit during the request would add the same schedule twice.
    if (isSaving) return;
    const checked = validateScheduleForm(form);
    // Nothing is sent for invalid input, and all that was typed stays for correction.
    if ('problem' in checked) return setProblem(checked.problem);
    setSaving(true);
    const failure = await request({ action: 'add', schedule: checked.schedule });
    setSaving(false);
    // A failure leaves the form open with its values, so that the user can try again.
    if (failure) setProblem(failure);
    else close();
  }

  return (
    <form
      aria-label="New scheduled export"
      onSubmit={save}
      className="grid gap-4 rounded-panel border border-line bg-ground p-4 @lg:grid-cols-2"
    >
      <FormField label="Table" htmlFor="schedule-table">
        <NativeSelect
          id="schedule-table"
          aria-label="Table to export"
          autoFocus
          options={options.length > 0 ? options : [{ value: '', label: 'No tables loaded' }]}
          value={form.tablePath}
          onChange={tablePath => change({ tablePath })}
        />
      </FormField>
      <FormField label="Format" htmlFor="schedule-format">
        <NativeSelect
          id="schedule-format"
          aria-label="Export format"
          options={[
            { value: 'json', label: 'JSON (Sorvanta item JSON, re-importable)' },
            { value: 'csv', label: 'CSV' },
          ]}
          value={form.format}
          onChange={format => change({ format })}
        />
      </FormField>
      <FormField label="Directory" htmlFor="schedule-directory" className="@lg:col-span-2">
        <div className="flex gap-2">
          <Input
            aria-label="Export directory"
            placeholder="/path/to/exports"
            className="flex-1"
            value={form.directory}
            onChange={directory => change({ directory })}
            inputProps={{ id: 'schedule-directory', autoComplete: 'off', spellCheck: false }}
          />
          <Button onClick={() => void chooseDirectory()}>Choose…</Button>
        </div>
      </FormField>
      <CadenceFields form={form} onChange={change} />
      <FormField label="Keep last" htmlFor="schedule-keep" hint="Older files of this schedule are deleted.">
        <Input
          aria-label="Files to keep"
          placeholder="all"
          className="w-24"
          value={form.keepLast}
          onChange={keepLast => change({ keepLast })}
          inputProps={{ id: 'schedule-keep', autoComplete: 'off', inputMode: 'numeric' }}
        />
      </FormField>
      {problem && (
        <Callout tone="danger" icon role="alert" className="@lg:col-span-2">
          {problem}
        </Callout>
      )}
      <ButtonRow className="@lg:col-span-2">
        <Button isDisabled={isSaving} onClick={close}>
          Cancel
        </Button>
        <Button type="submit" variant="accent" isLoading={isSaving}>
          {isSaving ? 'Saving…' : 'Save schedule'}
        </Button>
      </ButtonRow>
    </form>
  );
}
