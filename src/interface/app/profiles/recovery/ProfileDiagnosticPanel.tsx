import { useContext, useState } from 'react';
import type { ProfileDiscoveryDiagnostic } from '../../../../shared/protocol/connections';
import { TabsContext } from '../../../state/tabs';
import { Button, CodeBlock, classNames, Heading, PanelFrame } from '../../../ui';
import { AddProfileModal } from '../add';
import { DiagnosticDetails } from './DiagnosticDetails';
import { type DiagnosticAction, offeredActions, runProfileDiagnosticAction } from './diagnosticActions';

const severityEdge = { info: 'border-info', warning: 'border-warn', error: 'border-bad' };

export interface ProfileDiagnosticPanelProps {
  diagnostic: ProfileDiscoveryDiagnostic;
  /** False where a better step stands beside the panel. */
  showPrimaryAction?: boolean;
}

/** Says why there is no profile to work with, and what the user can do about it. */
export function ProfileDiagnosticPanel({ diagnostic, showPrimaryAction = true }: ProfileDiagnosticPanelProps) {
  const { dispatch } = useContext(TabsContext.storeContext);
  const [isAddingProfile, setAddingProfile] = useState(false);
  const actions = offeredActions(diagnostic);
  // Nothing is wrong, and the step beside the panel speaks for itself.
  const isExplained = showPrimaryAction || diagnostic.severity !== 'info';
  const nextSteps = actions.filter(({ isNextStep }) => isNextStep && isExplained);

  function run(action: DiagnosticAction): void {
    void runProfileDiagnosticAction(action, diagnostic, { dispatch, openAddProfile: () => setAddingProfile(true) });
  }

  const details = (
    <>
      <DiagnosticDetails
        diagnostic={diagnostic}
        actions={actions.filter(action => !nextSteps.includes(action))}
        onAction={run}
      />
      <AddProfileModal isVisible={isAddingProfile} onClose={() => setAddingProfile(false)} />
    </>
  );
  if (!isExplained) return details;

  return (
    <section className={classNames('flex flex-col gap-4 border-l-3 pl-5', severityEdge[diagnostic.severity])}>
      <Explanation diagnostic={diagnostic} />
      <div className="flex flex-wrap gap-2">
        {nextSteps.map((action, index) => (
          <Button
            key={action.label}
            variant={index === 0 && showPrimaryAction ? 'accent' : 'secondary'}
            onClick={() => run(action)}
          >
            {action.label}
          </Button>
        ))}
      </div>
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
