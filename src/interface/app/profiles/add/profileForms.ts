/*
 * Describes the form of each kind of profile as a JSON schema, together with hints for drawing it.
 * The same schemas serve the rendered form and `findProfileErrors`, so a rule changed here applies
 * to both. Field names matter beyond the form: `buildProfileIniSections` derives the keys in the
 * AWS files from them, as sso_start_url from ssoStartUrl, so renaming a field changes what is
 * written.
 */
import type { RJSFSchema, UiSchema } from '@rjsf/utils';
import type { AddProfileRequest } from '../../../../shared/protocol/connections';
import { DEFAULT_REGION } from '../../../../shared/text/awsRegions';
import { AWS_REGIONS } from './awsRegions';

/**
 * Taken from the request to the backend. A kind added there must get a schema in `profileForms`
 * before the code compiles, but the compiler doesn't ask for its entry in `PROFILE_TYPES`.
 */
export type ProfileKind = AddProfileRequest['type'];
/** By the names of the fields; a field that was emptied is absent. */
export type ProfileFormData = Readonly<Record<string, string | undefined>>;

/** The kinds of profile in the order in which they are offered. */
export const PROFILE_TYPES: readonly { value: ProfileKind; label: string }[] = [
  { value: 'accessSecretKeyPair', label: 'Access & Secret Key Pair' },
  { value: 'sso', label: 'Single-Sign On' },
  { value: 'credential_process', label: 'Credential Process (e.g. aws-vault)' },
  { value: 'mfa', label: 'MFA Authenticated Profile' },
];

/** Never shown in the clear. */
export const SECRET_FIELD = 'awsSecretAccessKey';

/**
 * The description is left out altogether when there is none.
 */
const text = (title: string, description?: string): RJSFSchema => ({
  type: 'string',
  title,
  ...(description && { description }),
});
/**
 * The enum makes validation refuse any region that isn't offered, such as moon-1. It is copied
 * because the list is readonly and the schema type wants a mutable array.
 */
const region = (title: string): RJSFSchema => ({ ...text(title), enum: [...AWS_REGIONS], default: DEFAULT_REGION });
/**
 * Name and region come first and are required in every kind, so callers list only what is their
 * own. A property of the same name would replace the common one, as it is spread last.
 */
const form = (description: string, required: string[], properties: Record<string, RJSFSchema>): RJSFSchema => ({
  type: 'object',
  description,
  required: ['profileName', 'region', ...required],
  properties: { profileName: text('Profile Name'), region: region('Default Region'), ...properties },
});

/**
 * Fields that aren't listed as required may stay empty: `credentialProcess` under sso and
 * `sourceProfile` under mfa. No line is written for them then.
 */
export const profileForms: Readonly<Record<ProfileKind, RJSFSchema>> = {
  accessSecretKeyPair: form(
    'Long-term credentials for an IAM user or the AWS account root user. Access keys consist of two parts: an access key ID (for example, ZQRVTUWBCYH3GDJLPNMX) and a secret access key (for example, pQ7vZs2LdkN9/hTgW4mYcR/eB8uXoJa1fV6iCnHq). ',
    ['awsAccessKeyId', SECRET_FIELD],
    { awsAccessKeyId: text('Access Key'), [SECRET_FIELD]: text('Secret Access Key') },
  ),
  sso: form(
    'If your organization uses AWS Single Sign-On (AWS SSO), your users can sign in to Active Directory, a built-in AWS SSO directory, or another iDP connected to AWS SSO and get mapped to an AWS Identity and Access Management (IAM) role that enables you to run AWS CLI commands. ',
    ['ssoStartUrl', 'ssoRegion', 'ssoAccountId', 'ssoRoleName'],
    {
      ssoStartUrl: text('SSO Start URL'),
      ssoRegion: region('SSO Region'),
      ssoAccountId: text('SSO Account ID'),
      ssoRoleName: text('SSO Role Name', 'Role to be assumed in the process.'),
      credentialProcess: text('Credential Process', 'For example: aws-sso-credential-process --profile <profile-name>'),
    },
  ),
  credential_process: form('Credentials sourced from an external process, e.g. aws-vault.', ['credentialProcess'], {
    credentialProcess: text(
      'Credential Process Command',
      'You must specify the full path, spaces must be surronded with double-quotation marks (" "), do not include any environment variables.',
    ),
  }),
  mfa: form(
    'MFA protected profiles add extra security because it requires users to provide unique authentication from an AWS supported MFA mechanism in addition to their regular sign-in credentials when they access AWS websites or services:',
    ['roleArn', 'mfaSerial'],
    { roleArn: text('Role ARN'), sourceProfile: text('Source Profile'), mfaSerial: text('MFA Serial') },
  ),
};

/**
 * The keys have to equal field names of the sso form, since each becomes the entry of that field
 * in the UI schema.
 */
const ssoPlaceholders = {
  profileName: 'my-sso-profile',
  ssoStartUrl: 'https://my-company.awsapps.com/start',
  ssoRegion: DEFAULT_REGION,
  ssoAccountId: '123456789012',
  ssoRoleName: 'ReadOnlyRole',
};

/** How the fields of a kind are drawn. */
export function uiSchemaOf(kind: ProfileKind): UiSchema {
  const placeholders = kind === 'sso' ? Object.entries(ssoPlaceholders) : [];
  // The password widget is set for every kind, though only accessSecretKeyPair has the field.
  // Without it the secret would be drawn as ordinary text.
  return {
    ...Object.fromEntries(placeholders.map(([name, placeholder]) => [name, { 'ui:placeholder': placeholder }])),
    [SECRET_FIELD]: { 'ui:widget': 'password' },
  };
}
