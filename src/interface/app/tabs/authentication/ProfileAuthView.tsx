/*
 * Turns the state of a profile into the notice that stands before its tab: progress of a sign-in
 * or a load, a prompt to authenticate, or an error with the steps that may help. A sign-in of the
 * profile's single sign-on source is looked at first, then the profile's own status. The buttons
 * only start work through signIn, requestProfileReload or a dispatch; the notice changes when the
 * store does.
 */
import { type ReactNode, useContext } from 'react';
import type { ProfileLoadErrorRecord } from '../../../../shared/protocol/connections';
import { isCredentialError } from '../../../platform/safeErrors';
import {
  type ProfileRecord,
  profileStatusOf,
  type SignIn,
  signInOf,
  ssoSourceOf,
  TabsContext,
} from '../../../state/tabs';
import { Button, Heading, Spinner } from '../../../ui';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { signIn } from '../../profiles/signIn';
import { requestProfileReload } from '../../root/session/profileReload';
import { ProfileLoadErrorPanel } from '../../screens';
import { CenteredNotice } from '../CenteredNotice';

interface ProfileAuthViewProps {
  tabKey: string;
  /** The tab's. */
  profile: ProfileRecord;
}

/** Stands before the content of a tab as long as its profile cannot be worked with. */
export function ProfileAuthView({ tabKey, profile }: ProfileAuthViewProps) {
  const isReloading = useStoreSelector(TabsContext, state => state.reloadingProfileNames.includes(profile.name));
  // A role that signs in through company shows the progress of company, under that name, and the
  // button in the notice repeats the sign-in of company. The role's own status is not consulted
  // until that is over.
  const source = useStoreSelector(TabsContext, state => ssoSourceOf(profile, state.profiles));
  // The sign-in that this profile waits for may have been started for another one.
  if (source?.isSigningIn) return <SignInProgress profile={source} way={{ method: 'sso' }} />;
  const status = profileStatusOf(profile);
  switch (status.status) {
    case 'connecting':
      // A profile connects either because someone signs in or because it is being loaded. Only the
      // first has a signIn, and only there may the user have something to do.
      return status.signIn ? (
        <SignInProgress profile={profile} way={status.signIn} />
      ) : (
        <LoadProgress profileName={profile.name} />
      );
    case 'signed-out':
      return <AuthenticationPrompt tabKey={tabKey} profile={profile} way={status.signIn} />;
    case 'failed':
      // The status remains failed during a reload, so the list of reloading names decides. Without
      // it the old error and its Retry would stay on the screen while the new attempt runs.
      return isReloading ? (
        <LoadProgress profileName={profile.name} />
      ) : (
        <ProfileError profile={profile} error={status.error} />
      );
    // Such a profile can be worked with, so nothing stands before the tab.
    case 'ready':
    case 'stale':
      return null;
  }
}

function SignInProgress({ profile, way }: { profile: ProfileRecord; way: SignIn }) {
  const store = useContext(TabsContext.storeContext);
  return (
    <ProgressNotice title="Authenticating profile" profileName={profile.name}>
      <p>Complete any requested sign-in step. Sorvanta will resume automatically when the session is ready.</p>
      {/* The running sign-in goes on: the backend only opens its page again. */}
      {way.method === 'sso' && <Button onClick={() => signIn(store, profile)}>Open the sign-in page again</Button>}
    </ProgressNotice>
  );
}

/**
 * Serves the first load of a profile as well as another attempt after a failure.
 */
function LoadProgress({ profileName }: { profileName: string }) {
  return (
    <ProgressNotice title="Connecting to profile" profileName={profileName}>
      <p>It has not answered yet. Other profiles can be used in the meantime.</p>
    </ProgressNotice>
  );
}

interface ProgressNoticeProps {
  title: string;
  profileName: string;
  children: ReactNode;
}

/**
 * The status role with polite announcements lets a screen reader tell of the progress without
 * interrupting what it is reading.
 */
function ProgressNotice({ title, profileName, children }: ProgressNoticeProps) {
  return (
    <CenteredNotice isLate role="status" aria-live="polite">
      <Heading className="flex items-center gap-2 text-normal">
        <Spinner />
        {title}
      </Heading>
      <code className="font-code text-normal wrap-anywhere">{profileName}</code>
      {children}
    </CenteredNotice>
  );
}

/**
 * The sign-in is started for the profile itself, also when its text names a source. The tab key
 * makes the id of the heading distinct, which the section needs to be labelled by it.
 */
function AuthenticationPrompt({ tabKey, profile, way }: ProfileAuthViewProps & { way: SignIn | undefined }) {
  const store = useContext(TabsContext.storeContext);
  const titleId = `profile-auth-title-${tabKey}`;
  const { title, text } = promptTexts(way);
  return (
    <CenteredNotice aria-labelledby={titleId}>
      <Heading id={titleId} className="text-normal">
        {title}
      </Heading>
      <code className="font-code text-normal wrap-anywhere">{profile.name}</code>
      <p>{text}</p>
      <Button variant="accent" onClick={() => signIn(store, profile)}>
        Authenticate
      </Button>
    </CenteredNotice>
  );
}

/**
 * A signed-out profile may come without a way to sign in. It then gets the texts for single
 * sign-on. The declared result makes the type checker ask for a case when a method is added.
 */
function promptTexts(way: SignIn = { method: 'sso' }): { title: string; text: string } {
  switch (way.method) {
    case 'mfa':
      return {
        title: 'MFA authentication required',
        text: 'Enter a one-time code from your MFA device to start a session for this profile.',
      };
    case 'credential-process':
      return {
        title: 'Profile authentication required',
        text: "Re-run the profile's credential_process to start a new session for this profile.",
      };
    case 'source':
      return {
        title: 'Profile authentication required',
        text: `Sign in to ${way.sourceProfile}, on which this profile is based, to start a session.`,
      };
    case 'sso':
      return {
        title: 'AWS SSO authentication required',
        text: 'Continue in your browser to start a session for this profile.',
      };
  }
}

function ProfileError({ profile, error }: { profile: ProfileRecord; error: ProfileLoadErrorRecord }) {
  const store = useContext(TabsContext.storeContext);
  const { dispatch } = store;
  // Signing in helps only if the profile has a way to do so and the error is about credentials. If
  // either is missing, onAuthenticate is undefined: an expired session on a profile without a
  // sign-in offers just the retry.
  const canSignIn = signInOf(profile) && isCredentialError(error);
  // The panel gets either onRetry or onReload, never both. A retryable error loads this profile
  // alone again, while any other asks for the whole list of profiles.
  return (
    <div className="flex flex-1 items-center overflow-auto">
      <ProfileLoadErrorPanel
        error={error}
        label={`Profile ${profile.name} failed to load`}
        onAuthenticate={canSignIn ? () => signIn(store, profile) : undefined}
        {...(error.retryable
          ? { onRetry: () => requestProfileReload(store, profile.name) }
          : { onReload: () => dispatch({ type: 'PROFILES_REQUEST' }) })}
        onSettings={() => dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section: 'SETTINGS' })}
      />
    </div>
  );
}
