/*
 * Edits the resource-based policy of a table as a draft that is either a JSON text or a deletion.
 * ResourcePolicyEditor keeps no state of its own: typing and the buttons hand a whole new draft to
 * onChange, and the next render follows from that draft and the attached policy. While a deletion
 * is pending, a warning with a way back takes the place of the text editor.
 */
import type { ResourcePolicyDraft, TableSettingsSnapshot } from '../../../../shared/protocol/tableSettings';
import { isPolicyChanged } from '../../../../shared/tableSettings/plan/planPolicy';
import { formatPolicyJson, validateResourcePolicy } from '../../../../shared/tableSettings/resourcePolicy';
import { Button, ButtonRow, Callout, CodeEditor, PanelFrame } from '../../../ui';

/**
 * Serialized once when the module loads, with an indent of two spaces to match the tabSize of the
 * editor.
 */
const EXAMPLE_RESOURCE_POLICY = JSON.stringify(
  {
    Version: '2012-10-17',
    Statement: [
      {
        Sid: 'ReadOnlyFromAccount',
        Effect: 'Allow',
        Principal: { AWS: 'arn:aws:iam::123456789012:root' },
        Action: ['dynamodb:GetItem', 'dynamodb:Query', 'dynamodb:Scan'],
        Resource: '*',
      },
    ],
  },
  null,
  2,
);

export interface ResourcePolicyEditorProps {
  policy: TableSettingsSnapshot['resourcePolicy'];
  /**
   * Either a text or a deletion; the drafts sent from here hold one of the two, not both.
   */
  draft: ResourcePolicyDraft;
  isDisabled: boolean;
  onChange: (draft: ResourcePolicyDraft) => void;
}

export function ResourcePolicyEditor({ policy, draft, isDisabled, onChange }: ResourcePolicyEditorProps) {
  // Undefined when the policy is not available as well as when none is attached. Both cases are
  // drawn alike: no "Delete policy" button, and "Insert example" while the text is blank.
  const attached = policy.available ? policy.policy : undefined;
  // Goes back to the attached text, or to a blank one if there is none. The new draft carries no
  // `delete`, so the same function also serves "Keep policy".
  const revert = () => onChange({ policy: attached ?? '' });
  // Has to come before the text is read, since a draft made by "Delete policy" has no `policy` to
  // trim or validate.
  if (draft.delete) {
    return (
      <div className="flex flex-col gap-2">
        <Callout tone="warning" role="status">
          The resource-based policy will be deleted when you save. Access that only this policy granted stops
          immediately.
        </Callout>
        <ButtonRow>
          <Button isDisabled={isDisabled} onClick={revert}>
            Keep policy
          </Button>
        </ButtonRow>
      </div>
    );
  }
  const text = draft.policy;
  // Text of nothing but whitespace counts as blank. It skips validation, so the user reads that it
  // is empty and not that it is bad JSON.
  const isBlank = !text.trim();
  const problem = isBlank ? undefined : validateResourcePolicy(text);
  // Controls both the Revert button and the "unsaved changes" ending of the status line.
  const isUnsaved = isPolicyChanged({ policy: attached }, draft);
  return (
    <div className="flex flex-col gap-2">
      <PanelFrame className="h-56">
        <CodeEditor
          aria-label="Resource-based policy"
          value={text}
          onChange={policy => onChange({ policy })}
          language="json"
          options={{
            readOnly: isDisabled,
            lineNumbers: 'on',
            wordWrap: 'on',
            tabSize: 2,
            // Otherwise the keyboard could not get past the editor to the buttons of the dialog.
            tabFocusMode: true,
            // At its end the editor lets the dialog scroll on.
            scrollbar: { alwaysConsumeMouseWheel: false },
          }}
        />
      </PanelFrame>
      <div className="flex flex-wrap items-center gap-2">
        <PolicyValidity isAttached={attached !== undefined} {...{ isBlank, problem, isUnsaved }} />
        <ButtonRow>
          {isBlank && attached === undefined && (
            <Button isDisabled={isDisabled} onClick={() => onChange({ policy: EXAMPLE_RESOURCE_POLICY })}>
              Insert example
            </Button>
          )}
          <Button
            isDisabled={isDisabled || isBlank || problem !== undefined}
            onClick={() => onChange({ policy: formatPolicyJson(text) })}
          >
            Format JSON
          </Button>
          {isUnsaved && (
            <Button isDisabled={isDisabled} onClick={revert}>
              Revert
            </Button>
          )}
          {attached !== undefined && (
            <Button variant="danger" isDisabled={isDisabled} onClick={() => onChange({ delete: true })}>
              Delete policy
            </Button>
          )}
        </ButtonRow>
      </div>
    </div>
  );
}

interface PolicyValidityProps {
  isAttached: boolean;
  isBlank: boolean;
  problem: string | undefined;
  isUnsaved: boolean;
}

/**
 * Blank text is decided first and then depends only on whether a policy is attached; it gets no
 * "unsaved changes" ending. Otherwise the problem takes the place of "Valid JSON", and the ending
 * may follow either: a sound text that was edited reads "Valid JSON, unsaved changes".
 */
function PolicyValidity({ isAttached, isBlank, problem, isUnsaved }: PolicyValidityProps) {
  let look = 'text-faint';
  let text = isAttached ? 'Empty: enter a policy or delete it below' : 'No policy attached';
  if (!isBlank) {
    look = problem ? 'text-bad' : 'text-good';
    text = `${problem ?? 'Valid JSON'}${isUnsaved ? ', unsaved changes' : ''}`;
  }
  return (
    <span role="status" aria-label="Policy validity" className={`min-w-0 flex-1 text-bar wrap-anywhere ${look}`}>
      {text}
    </span>
  );
}
