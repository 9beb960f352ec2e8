import type { ReactNode } from 'react';
import { Badge, Callout, classNames, Toggle, type Tone } from '../../../ui';

/** Stands beside the name of a setting that the user has changed, and says what it was. */
export function ChangedMark({ was }: { was: string | false | undefined }) {
  if (!was) return null;
  return <span className="ml-1.5 font-medium text-accent-soft text-small">was {was}</span>;
}

function statusTone(status: string): Tone {
  if (status === 'ACTIVE') return 'success';
  if (status.startsWith('WILL BE CREATED')) return 'info';
  return /^(?:WILL BE DELETED|DELETING)/.test(status) ? 'danger' : 'warning';
}

export function StatusBadge({ status }: { status: string }) {
  return (
    <Badge dot tone={statusTone(status)}>
      {status}
    </Badge>
  );
}

export function ResourceList({ children }: { children: ReactNode }) {
  return <ul className="divide-y divide-line overflow-hidden rounded-field border border-line-strong">{children}</ul>;
}

export interface ResourceRowProps {
  name: string;
  kind: 'GSI' | 'LSI' | 'REPLICA';
  status: string;
  /** What a save will do with it. */
  pending?: 'create' | 'delete' | false;
  /** Facts without a value are left out. */
  facts: readonly (readonly [label: string, value: string | undefined])[];
  warning?: string | false | undefined;
  actions: ReactNode;
}

/** An index or a replica. */
export function ResourceRow({ name, kind, status, pending, facts, warning, actions }: ResourceRowProps) {
  return (
    <li
      className={classNames(
        'flex items-start gap-3 px-3 py-2',
        pending === 'create' && 'bg-info-tint',
        pending === 'delete' && 'bg-bad-tint',
      )}
    >
      <div className="flex min-w-0 flex-1 flex-col gap-1">
        <div className="flex flex-wrap items-center gap-2">
          <strong className="font-semibold text-normal wrap-anywhere">{name}</strong>
          <Badge pill={false}>{kind}</Badge>
          <StatusBadge status={status} />
        </div>
        <dl className="flex flex-wrap gap-x-4 gap-y-0.5 text-bar">
          {facts.map(
            ([label, value]) =>
              value !== undefined && (
                <div key={label} className="flex gap-1.5">
                  <dt className="text-faint">{label}</dt>
                  <dd className="text-soft tabular-nums wrap-anywhere">{value}</dd>
                </div>
              ),
          )}
        </dl>
        {warning && <Callout tone="warning">{warning}</Callout>}
      </div>
      <div className="shrink-0 text-bar text-faint">{actions}</div>
    </li>
  );
}

export interface SettingToggleProps {
  title: string;
  /** Where it differs from the title. */
  name?: string;
  description: string;
  isSelected: boolean;
  isChanged: boolean;
  isDisabled: boolean;
  onChange: (isSelected: boolean) => void;
  /** Belongs to the setting while it is on. */
  children?: ReactNode;
}

/** A switch with its explanation, and what else there is to set while it is on. */
export function SettingToggle(props: SettingToggleProps) {
  const { title, name = title, description, isSelected, isChanged, isDisabled, onChange, children } = props;
  return (
    <div className="flex flex-col gap-2">
      <Toggle
        aria-label={name}
        label={
          <>
            {title}
            <ChangedMark was={isChanged && (isSelected ? 'off' : 'on')} />
          </>
        }
        hint={description}
        isSelected={isSelected}
        isDisabled={isDisabled}
        onChange={onChange}
      />
      {isSelected && children && <div className="pl-11">{children}</div>}
    </div>
  );
}
