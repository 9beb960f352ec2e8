import { useContext } from 'react';
import type { ProfileDiscoveryDiagnostic } from '../../../../shared/protocol/connections';
import { TabsContext } from '../../../state/tabs';
import { Button, CodeBlock, classNames, Heading, PanelFrame } from '../../../ui';
import { DiagnosticDetails } from './DiagnosticDetails';
import { type DiagnosticAction, offeredActions, runProfileDiagnosticAction } from './diagnosticActions';

const severityEdge = { info: 'border-info', warning: 'border-warn', error: 'border-bad' };

export interface ProfileDiagnosticPanelProps {
  diagnostic: ProfileDiscoveryDiagnostic;
  /** False where the next step stands beside the panel. */
  showPrimaryAction?: boolean;
}

/** Says why there is no profile to work with, and what the user can do about it. */
export function ProfileDiagnosticPanel({ diagnostic, showPrimaryAction = true }: ProfileDiagnosticPanelProps) {
  const { dispatch } = useContext(TabsContext.storeContext);
  const actions = offeredActions(diagnostic);
  const nextSteps = actions.filter(({ isNextStep }) => isNextStep && showPrimaryAction);

  function run(action: DiagnosticAction): void {
    void runProfileDiagnosticAction(action, diagnostic, dispatch);
  }

  const details = (
    <DiagnosticDetails
      diagnostic={diagnostic}
      actions={actions.filter(action => !nextSteps.includes(action))}
      onAction={run}
    />
  );
  // Nothing is wrong, and the next step speaks for itself.
  if (!showPrimaryAction && diagnostic.severity === 'info') return details;

  return (
    <section className={classNames('flex flex-col gap-4 border-l-3 pl-5', severityEdge[diagnostic.severity])}>
      <Explanation diagnostic={diagnostic} />
      {nextSteps.length > 0 && (
        <div className="flex flex-wrap gap-2">
          {nextSteps.map((action, index) => (
            <Button key={action.label} variant={index === 0 ? 'accent' : 'secondary'} onClick={() => run(action)}>
              {action.label}
            </Button>
          ))}
        </div>
      )}
      {details}
    </section>
  );
}

function Explanation({ diagnostic }: { diagnostic: ProfileDiscoveryDiagnostic }) {
  const { title, summary, nextAction, command, files } = diagnostic;
  return (
    <div role="status" className="flex flex-col gap-2 text-pretty wrap-anywhere">
      <Heading as="h2">{title}</Heading>
      <p className="text-soft">{summary}</p>
      {files
        .filter(({ status }) => status === 'unreadable')
        .map(({ path }) => (
          <code key={path} className="font-code text-bar">
            {path}
          </code>
        ))}
      <p className="font-semibold">{nextAction}</p>
      {command && (
        <PanelFrame className="mt-1 bg-panel">
          <CodeBlock className="select-all">{command}</CodeBlock>
        </PanelFrame>
      )}
    </div>
  );
}
