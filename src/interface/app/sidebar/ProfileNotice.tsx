import Database from 'lucide-react/icons/database';
import KeyRound from 'lucide-react/icons/key-round';
import type { ProfileRecord, RegionRecord } from '../../state/tabs';
import { Button, EmptyState } from '../../ui';
import { canAuthenticate } from './profileActions';

export interface ProfileNoticeProps {
  profile: ProfileRecord | undefined;
  regions: readonly RegionRecord[];
  onAuthenticate: () => void;
  /** Absent as long as tables cannot be created. */
  onAddTable: (() => void) | undefined;
}

/** Says why a profile shows no tables, when there is nothing to wait for. */
export function ProfileNotice({ profile, regions, onAuthenticate, onAddTable }: ProfileNoticeProps) {
  if (regions.some(({ tables, error, pending, loading }) => tables.length > 0 || error || pending || loading))
    return null;
  if (profile && isWaitingForUser(profile)) {
    return (
      <EmptyState
        size="sm"
        icon={KeyRound}
        title="Authentication required"
        description={signInText(profile)}
        actions={
          canAuthenticate(profile) && (
            <Button variant="accent" size="xs" onClick={onAuthenticate}>
              Authenticate
            </Button>
          )
        }
      />
    );
  }
  return (
    <EmptyState
      size="sm"
      icon={Database}
      title="This profile has no DynamoDB tables"
      actions={
        onAddTable && (
          <Button size="xs" onClick={onAddTable}>
            Add new table
          </Button>
        )
      }
    />
  );
}

function isWaitingForUser({ error, authenticationRequired, lazy, mfaSerial }: ProfileRecord): boolean {
  return !error && (authenticationRequired || Boolean(lazy && mfaSerial));
}

function signInText({ name, mfaSerial, sso }: ProfileRecord): string {
  if (mfaSerial) return `Enter an MFA code to load the tables of ${name}.`;
  return `${sso ? 'Sign in with AWS SSO' : 'Authenticate'} to load the tables of ${name}.`;
}
