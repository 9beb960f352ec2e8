/*
 * Lets the user choose between an interval in minutes and a daily time. Both inputs stay in view
 * and only the one for the chosen cadence is enabled. The component holds no state: values come
 * from the form and each edit goes back through onChange.
 */
import { FormField, Input, RadioGroup } from '../../ui';
import type { ScheduleFormState } from './scheduleForm';

export interface CadenceFieldsProps {
  /**
   * The whole form, of which just three fields are read here.
   */
  form: ScheduleFormState;
  /**
   * Receives only the field that changed, so the owner has to merge it into the rest.
   */
  onChange: (changes: Partial<ScheduleFormState>) => void;
}

/** How often a schedule runs: what is typed for the other way stays. */
export function CadenceFields({ form, onChange }: CadenceFieldsProps) {
  // minutes is text as typed, which may be empty or no number until the form is validated.
  const { cadence, minutes, dailyAt } = form;
  return (
    <FormField label="Run">
      <div className="grid grid-cols-[auto_1fr] items-center gap-x-3 gap-y-2">
        <RadioGroup
          aria-label="Run"
          className="row-span-2 h-full justify-around"
          value={cadence}
          onChange={chosen => onChange({ cadence: chosen })}
          options={[
            { value: 'interval', label: 'every' },
            { value: 'daily', label: 'daily at' },
          ]}
        />
        <span className="flex items-center gap-2">
          <Input
            aria-label="Interval in minutes"
            className="w-24"
            value={minutes}
            onChange={text => onChange({ minutes: text })}
            isDisabled={cadence !== 'interval'}
            inputProps={{ autoComplete: 'off', inputMode: 'numeric' }}
          />
          min
        </span>
        <Input
          aria-label="Daily time (HH:MM)"
          placeholder="HH:MM"
          className="w-24"
          value={dailyAt}
          onChange={text => onChange({ dailyAt: text })}
          isDisabled={cadence !== 'daily'}
          inputProps={{ autoComplete: 'off' }}
        />
      </div>
    </FormField>
  );
}
