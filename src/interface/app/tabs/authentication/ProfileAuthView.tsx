import { useContext } from 'react';
import { isCredentialError, isProfileLoadErrorRecord } from '../../../platform/safeErrors';
import { type ProfileRecord, type TabRecord, TabsContext } from '../../../state/tabs';
import { Button, Heading, Spinner } from '../../../ui';
import { ProfileLoadErrorPanel, sectionScreens } from '../../screens';
import { CenteredNotice } from '../CenteredNotice';
import type { ProfileAuthentication } from './useProfileAuthentication';

interface ProfileAuthViewProps {
  tab: TabRecord;
  authentication: ProfileAuthentication;
}

/** Stands before the content of a tab whose profile has no session. */
export function ProfileAuthView({ tab, authentication }: ProfileAuthViewProps) {
  switch (authentication.state) {
    case 'loading':
      return <AuthenticationProgress profileName={tab.profileName} />;
    case 'prompt':
      return <AuthenticationPrompt tab={tab} authentication={authentication} />;
    case 'error':
      return <ProfileError tab={tab} authentication={authentication} />;
    default:
      return null;
  }
}

function AuthenticationProgress({ profileName }: { profileName: string }) {
  return (
    <CenteredNotice isLate role="status" aria-live="polite">
      <Heading className="flex items-center gap-2 text-normal">
        <Spinner />
        Authenticating profile
      </Heading>
      <code className="font-code text-normal">{profileName}</code>
      <p>Complete any requested sign-in step. Sorvanta will resume automatically when the session is ready.</p>
    </CenteredNotice>
  );
}

function AuthenticationPrompt({ tab, authentication: { profile, authenticate } }: ProfileAuthViewProps) {
  const titleId = `profile-auth-title-${tab.key}`;
  const { title, text } = promptTexts(profile);
  return (
    <CenteredNotice aria-labelledby={titleId}>
      <Heading id={titleId} className="text-normal">
        {title}
      </Heading>
      <code className="font-code text-normal">{tab.profileName}</code>
      <p>{text}</p>
      <Button variant="accent" onClick={authenticate}>
        Authenticate
      </Button>
    </CenteredNotice>
  );
}

function promptTexts(profile: ProfileRecord | undefined) {
  if (profile?.mfaSerial && !profile.sso) {
    return {
      title: 'MFA authentication required',
      text: 'Enter a one-time code from your MFA device to start a session for this profile.',
    };
  }
  if (profile?.credentialProcess && !profile.sso) {
    return {
      title: 'Profile authentication required',
      text: "Re-run the profile's credential_process to start a new session for this profile.",
    };
  }
  return {
    title: 'AWS SSO authentication required',
    text: 'Continue in your browser to start a session for this profile.',
  };
}

function ProfileError({ tab, authentication: { profile, authenticate } }: ProfileAuthViewProps) {
  const { dispatch } = useContext(TabsContext.storeContext);
  const error = profile?.error;
  const canAuthenticate = profile?.sso || profile?.credentialProcess || profile?.mfaSerial;
  const reload = () => dispatch({ type: 'PROFILES_REQUEST' });
  return (
    <div className="flex flex-1 items-center overflow-auto">
      <ProfileLoadErrorPanel
        error={error}
        label={`Profile ${tab.profileName} failed to load`}
        onAuthenticate={canAuthenticate && isCredentialError(error) ? authenticate : undefined}
        {...(isProfileLoadErrorRecord(error) && error.retryable ? { onRetry: reload } : { onReload: reload })}
        onSettings={
          sectionScreens.SETTINGS && (() => dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section: 'SETTINGS' }))
        }
      />
    </div>
  );
}
