/*
 * Holds what is typed for a new profile and leads it from the form to the backend. Each edit
 * passes through `change`, which replaces the data and drops the last failure, while errors and
 * preview are derived again on every render. `submit` turns the data into file sections and hands
 * them to `useAddProfile`, which calls `close` once the backend reports success.
 */
import Save from 'lucide-react/icons/save';
import { useState } from 'react';
import { DEFAULT_REGION } from '../../../../shared/text/awsRegions';
import {
  Button,
  Callout,
  CodeEditor,
  ModalBase,
  ModalBody,
  ModalFooter,
  PanelFrame,
  SectionLabel,
  Select,
} from '../../../ui';
import { getSetting } from '../../../utils/SettingsProvider';
import { textsOf } from '../textsOf';
import { buildProfileIniSections, previewProfile } from './buildProfileIniSections';
import { findProfileErrors } from './findProfileErrors';
import { ProfileForm } from './ProfileForm';
import { PROFILE_TYPES, type ProfileFormData, type ProfileKind } from './profileForms';
import { useAddProfile } from './useAddProfile';

/**
 * The start of every form: a region is preselected and all other fields are absent.
 */
const NEW_PROFILE: ProfileFormData = { region: DEFAULT_REGION };

export interface AddProfileModalProps {
  isVisible: boolean;
  onClose: () => void;
}

/** Adds a profile to the AWS files. It closes when the profile stands there, so that nothing typed is lost before. */
export function AddProfileModal({ isVisible, onClose }: AddProfileModalProps) {
  const [kind, setKind] = useState<ProfileKind>('accessSecretKeyPair');
  const [data, setData] = useState(NEW_PROFILE);
  // `close` can be passed before its place in the code because function declarations are hoisted.
  // `isVisible` decides whether a failure is kept for the callout or becomes a notification.
  const { isAdding, failure, add, forgetFailure } = useAddProfile({ isVisible, onAdded: close });
  const errors = findProfileErrors(kind, data, textsOf(getSetting('potentialProfiles')));
  const name = data.profileName?.trim() ?? '';

  // Runs on Cancel, on dismissal and after success. It doesn't stop an attempt under way, whose
  // result is still awaited, and the chosen kind stays for the next opening.
  function close(): void {
    setData(NEW_PROFILE);
    forgetFailure();
    onClose();
  }
  function change(changed: ProfileFormData): void {
    forgetFailure();
    setData(changed);
  }
  function changeKind(chosen: ProfileKind): void {
    setKind(chosen);
    // Only name and region belong to every kind. Other fields have to go, since each field left in
    // the data would be written as a setting, such as an access key in a single sign-on profile.
    change({ ...NEW_PROFILE, ...withoutAbsent({ profileName: data.profileName, region: data.region }) });
  }
  function submit(): void {
    // The form submits through here as well, past the button's disabled state, so both conditions
    // are checked again.
    if (errors.size > 0 || isAdding) return;
    add({ type: kind, name, region: data.region, ...buildProfileIniSections(kind, name, data) });
  }

  return (
    <ModalBase
      isVisible={isVisible}
      onClose={close}
      isBusy={isAdding}
      allowCloseWhileBusy
      modalTitle="Add new AWS Profile"
      className="sm:w-150"
      content={() => (
        <ModalBody>
          <div className="flex flex-col gap-1">
            <SectionLabel as="label" htmlFor="new-profile-type">
              Profile type
            </SectionLabel>
            <Select
              id="new-profile-type"
              aria-label="Profile type"
              options={PROFILE_TYPES}
              value={kind}
              onChange={changeKind}
            />
          </div>
          <ProfileForm key={kind} kind={kind} data={data} errors={errors} onChange={change} onSubmit={submit} />
          <PanelFrame>
            <CodeEditor
              aria-label="Preview of the AWS files"
              value={previewProfile(kind, data)}
              language="shell"
              height={200}
              options={{ readOnly: true, lineNumbers: 'off', renderLineHighlight: 'none' }}
            />
          </PanelFrame>
        </ModalBody>
      )}
      footer={() => (
        <>
          {failure && (
            <Callout role="alert" tone="danger" icon title={`Failed to add profile ${name}`} className="mx-4 mb-3">
              {failure}
            </Callout>
          )}
          <ModalFooter>
            <Button onClick={close}>Cancel</Button>
            <Button
              variant="accent"
              iconLeading={Save}
              isDisabled={errors.size > 0}
              isLoading={isAdding}
              onClick={submit}
            >
              Add Profile
            </Button>
          </ModalFooter>
        </>
      )}
    />
  );
}

/**
 * Spreading a key that holds undefined would still overwrite: { region: undefined } over
 * `NEW_PROFILE` would erase the default region. With the key removed, the default stays.
 */
function withoutAbsent(data: ProfileFormData): ProfileFormData {
  return Object.fromEntries(Object.entries(data).filter(([, value]) => value !== undefined));
}
