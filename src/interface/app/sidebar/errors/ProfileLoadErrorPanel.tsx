/*
 * Shows a failure to load as an alert: what went wrong, which regions it concerns, what may help,
 * and buttons for the next step. The caller decides the buttons by the handlers it passes, and
 * `Actions` draws only those. An `onExclude` handler also changes the text, leaving out cause and
 * hint. For several regions the diagnostics include their names beside the error.
 */
import { useState } from 'react';
import {
  copyToClipboard,
  formatSafeDiagnostics,
  safeErrorCause,
  safeErrorHint,
  safeErrorMessage,
} from '../../../platform/safeErrors';
import { Button, Callout, CodeBlock, classNames, HelperText } from '../../../ui';
import { summarizeRegionList } from './regionTexts';

export interface ProfileLoadErrorPanelProps {
  /**
   * Of any shape, so its texts are read through the helpers for safe errors.
   */
  error: unknown;
  label?: string | undefined;
  /** By default what the error says. */
  message?: string | undefined;
  /** The regions that the failure stands for. */
  regions?: readonly string[] | undefined;
  /** For side panels. */
  compact?: boolean | undefined;
  /**
   * Each handler brings its own button; without the handler there is no button.
   */
  onExclude?: (() => void) | undefined;
  onRetry?: (() => void) | undefined;
  onAuthenticate?: (() => void) | undefined;
  onReload?: (() => void) | undefined;
  onSettings?: (() => void) | undefined;
}

/** Explains why a profile or some of its regions could not be loaded, and offers what helps. */
export function ProfileLoadErrorPanel(props: ProfileLoadErrorPanelProps) {
  const { error, label, message, regions = [], compact = false, onExclude } = props;
  // Where the regions can simply be excluded, the message is enough and neither cause nor hint is
  // shown.
  const cause = onExclude ? undefined : safeErrorCause(error);
  // A known cause takes the place of the hint, so the two never appear together.
  const hint = cause || onExclude ? undefined : safeErrorHint(error);
  // A long list is cut: seven regions, a to g, read 'a, b, c, d, e, f and 1 more', with the full
  // list in the tooltip.
  const summary = summarizeRegionList(regions);
  return (
    <Callout
      role="alert"
      tone="danger"
      title={label}
      className={compact ? 'text-bar' : 'mx-auto w-[min(520px,calc(100%-32px))] px-4 py-3'}
    >
      <div className={classNames('flex flex-col text-normal', compact ? 'gap-1.5' : 'mt-1 gap-2.5')}>
        {cause && <p>{cause}</p>}
        <p>{message ?? safeErrorMessage(error)}</p>
        {regions.length > 1 && (
          <HelperText title={summary.truncated ? summary.full : undefined}>Regions: {summary.text}</HelperText>
        )}
        {hint && <p>{hint}</p>}
        <Diagnostics subject={regions.length > 1 ? { regions, error } : error} />
        <Actions {...props} />
      </div>
    </Callout>
  );
}

function Actions(props: ProfileLoadErrorPanelProps) {
  // These are the props as the caller gave them, without the panel's defaults, so `regions` may be
  // undefined here. The label then says 'these regions'.
  const { regions, compact, onExclude, onRetry, onAuthenticate, onReload, onSettings } = props;
  // The order here is the order on screen. Labels also serve as React keys and must differ.
  const actions = [
    { label: `Exclude ${regions?.length === 1 ? 'this region' : 'these regions'}`, onClick: onExclude },
    { label: 'Retry', onClick: onRetry },
    { label: 'Authenticate', onClick: onAuthenticate, variant: 'accent' as const },
    { label: 'Reload profiles', onClick: onReload },
    { label: 'Settings', onClick: onSettings },
  ].filter(({ onClick }) => onClick);
  // Without this an empty row would still take up a gap in the column.
  if (actions.length === 0) return null;
  return (
    <div className="flex flex-wrap gap-2">
      {actions.map(({ label, ...action }) => (
        <Button key={label} size={compact ? 'xs' : 'sm'} {...action}>
          {label}
        </Button>
      ))}
    </div>
  );
}

/** For people who look for a cause. The text is made when somebody wants to see it. */
function Diagnostics({ subject }: { subject: unknown }) {
  // Follows the `details` element, which opens and closes by itself and reports it through
  // `onToggle`.
  const [isOpen, setOpen] = useState(false);
  // Stays set after a copy that worked, until a later one fails.
  const [isCopied, setCopied] = useState(false);
  // The copy button takes this same text. It lies inside the `details`, so it can be reached only
  // once the text is made.
  const text = isOpen ? formatSafeDiagnostics(subject) : '';
  return (
    <details onToggle={event => setOpen(event.currentTarget.open)}>
      <summary className="w-fit cursor-default select-none rounded-[3px] text-faint hover:text-normal">
        Diagnostics
      </summary>
      <CodeBlock
        tabIndex={0}
        className="my-1.5 max-h-56 overflow-auto rounded-control border border-line bg-raised p-2"
      >
        {text}
      </CodeBlock>
      <Button
        size="xs"
        onClick={() =>
          copyToClipboard(text).then(
            () => setCopied(true),
            () => setCopied(false),
          )
        }
      >
        {isCopied ? 'Copied' : 'Copy diagnostics'}
      </Button>
    </details>
  );
}
