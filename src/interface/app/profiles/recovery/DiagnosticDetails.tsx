import type { AwsFileRecord, ProfileDiscoveryDiagnostic } from '../../../../shared/protocol/connections';
import { Button } from '../../../ui';
import type { DiagnosticAction } from './diagnosticActions';

export interface DiagnosticDetailsProps {
  diagnostic: ProfileDiscoveryDiagnostic;
  actions: readonly DiagnosticAction[];
  onAction: (action: DiagnosticAction) => void;
}

/** Facts and ways out for those who look further; closed at first. */
export function DiagnosticDetails({ diagnostic, actions, onAction }: DiagnosticDetailsProps) {
  const { files, details, docsUrl } = diagnostic;
  return (
    <details className="text-bar text-soft">
      <summary className="w-fit cursor-pointer rounded-control hover:text-normal">
        Technical diagnostics and more options
      </summary>
      <ul className="mt-3 flex flex-col gap-1 wrap-anywhere">
        {files.map(file => (
          <FileLine key={file.kind} {...file} />
        ))}
        {details
          // Those of the files are there already.
          .filter(line => !/^(Config|Credentials):/.test(line))
          .map(line => (
            <li key={line}>{line}</li>
          ))}
        {docsUrl && <li>AWS documentation: {docsUrl}</li>}
      </ul>
      <div className="mt-3 flex flex-wrap gap-2">
        {actions.map(action => (
          <Button key={action.label} size="xs" onClick={() => onAction(action)}>
            {action.label}
          </Button>
        ))}
      </div>
    </details>
  );
}

function FileLine({ kind, path, source, status, line, context = 'contents redacted' }: AwsFileRecord) {
  return (
    <li>
      {kind === 'config' ? 'Config' : 'Credentials'}: <code className="font-code text-normal">{path}</code> ({source},{' '}
      {status}){line !== undefined && `, line ${line}: ${context}`}
    </li>
  );
}
