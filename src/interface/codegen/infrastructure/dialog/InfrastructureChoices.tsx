/*
 * Draws the settings that shape the generated infrastructure code and reports what the user
 * changes. It holds no state: the values come in through the settings, and each control hands back
 * an object with just its own member, which the owner has to merge into the rest.
 */
import { type ReactNode, useId } from 'react';
import { Checkbox, HelperText, NativeSelect, RadioGroup, SectionLabel } from '../../../ui';
import { INFRASTRUCTURE_TARGETS, type InfrastructureTargetId } from '../renderInfrastructureCode';

export interface InfrastructureSettings {
  target: InfrastructureTargetId;
  /**
   * Derived from the values of the list below, so it is "RETAIN" or "DESTROY". A policy added
   * there widens this type too.
   */
  removalPolicy: (typeof REMOVAL_POLICIES)[number]['value'];
  comments: boolean;
  pointInTimeRecovery: boolean;
}

/**
 * Without "as const" the values would be plain strings, and the type of the removal policy would
 * accept any text.
 */
const REMOVAL_POLICIES = [
  { value: 'RETAIN', label: 'Retain', hint: 'Keep the table and its data when the stack is deleted.' },
  { value: 'DESTROY', label: 'Destroy', hint: 'Delete the table together with the stack.' },
] as const;

interface InfrastructureChoicesProps {
  settings: InfrastructureSettings;
  /**
   * Gets only the member that changed, such as { target: 'terraform' }; whoever replaces the
   * settings with it loses the others.
   */
  onChange: (changes: Partial<InfrastructureSettings>) => void;
}

/** What the description of a table leaves open. */
export function InfrastructureChoices({ settings, onChange }: InfrastructureChoicesProps) {
  // The removal policy is left out for Terraform, because the code for that target does not depend
  // on it. A policy chosen earlier stays in the settings and counts again when the user goes back
  // to another target.
  return (
    <>
      <NativeSelect
        label="Target"
        options={INFRASTRUCTURE_TARGETS.map(({ id, label }) => ({ value: id, label }))}
        value={settings.target}
        onChange={target => onChange({ target })}
      />
      {settings.target !== 'terraform' && (
        <Choice
          title="Removal policy"
          hint="What happens to the table when the stack is deleted. RETAIN keeps the table and its data."
        >
          <RadioGroup
            aria-label="Removal policy"
            options={REMOVAL_POLICIES}
            value={settings.removalPolicy}
            onChange={removalPolicy => onChange({ removalPolicy })}
          />
        </Choice>
      )}
      <Choice
        title="Point-in-time recovery"
        hint="DescribeTable does not report PITR, so choose whether the generated table enables continuous backups."
      >
        <Checkbox
          label="Enable point-in-time recovery"
          isSelected={settings.pointInTimeRecovery}
          onChange={pointInTimeRecovery => onChange({ pointInTimeRecovery })}
        />
      </Choice>
      <Choice title="Include Comments" hint="Add comments explaining what the code does">
        <Checkbox
          label="Include Comments"
          isSelected={settings.comments}
          onChange={comments => onChange({ comments })}
        />
      </Choice>
    </>
  );
}

/**
 * Ties a title and a hint to a control. The section takes its accessible name from the title by
 * id, and useId keeps these ids apart when several choices stand in one dialog.
 */
function Choice({ title, hint, children }: { title: string; hint: string; children: ReactNode }) {
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} className="flex flex-col gap-1.5">
      <SectionLabel id={titleId}>{title}</SectionLabel>
      <HelperText>{hint}</HelperText>
      {children}
    </section>
  );
}
