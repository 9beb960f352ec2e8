/*
 * Covers the two pure steps between the form and the request: how fields are divided into sections
 * of the two AWS files, and which fields are reported as wrong. The sample data is valid by
 * itself, so each case changes only what it is about.
 */
import { describe, expect, test } from 'vitest';
import { buildProfileIniSections, previewProfile } from './buildProfileIniSections';
import { findProfileErrors } from './findProfileErrors';

/**
 * The blanks around the values are on purpose: the expected sections hold 'AKIA' and 'secret'
 * without them.
 */
const keys = { region: 'eu-west-1', awsAccessKeyId: ' AKIA ', awsSecretAccessKey: 'secret  ' };
/**
 * Of these fields only `mfaSerial` belongs in the credentials file; the rest is expected under
 * [profile admin] in the config file.
 */
const role = { region: 'eu-west-1', roleArn: 'arn:role', sourceProfile: 'keys', mfaSerial: 'arn:mfa' };

describe('the sections of a profile', () => {
  test.each([
    {
      what: 'keys of the default profile',
      sections: buildProfileIniSections('accessSecretKeyPair', ' default ', keys),
      expected: {
        credentials: '[default]\naws_access_key_id=AKIA\naws_secret_access_key=secret',
        config: '[default]\nregion=eu-west-1',
      },
    },
    {
      what: 'a role with a device in the credentials file, where the tools look for it',
      sections: buildProfileIniSections('mfa', 'admin', role),
      expected: {
        credentials: '[admin]\nmfa_serial=arn:mfa',
        config: '[profile admin]\nregion=eu-west-1\nrole_arn=arn:role\nsource_profile=keys',
      },
    },
    {
      what: 'single sign-on in the config file alone, without empty lines',
      sections: buildProfileIniSections('sso', 'dev', { ssoAccountId: '1', credentialProcess: ' ' }),
      expected: { config: '[profile dev]\nsso_account_id=1' },
    },
  ])('$what', ({ sections, expected }) => expect(sections).toEqual(expected));

  // The key ID stays readable, and the secret becomes eight dots whatever its length.
  test('are shown without the secret', () => {
    expect(previewProfile('accessSecretKeyPair', { profileName: 'dev', ...keys })).toBe(
      '# ~/.aws/credentials\n[dev]\naws_access_key_id=AKIA\naws_secret_access_key=••••••••\n\n# ~/.aws/config\n[profile dev]\nregion=eu-west-1\n',
    );
    // Without any setting both sections are absent, so the hint takes their place.
    expect(previewProfile('sso', {})).toBe('# Fill in the form to preview the profile\n');
  });
});

// Values are judged after trimming: ' a ' counts as one character, 'taken ' collides with 'taken',
// and a secret of blanks is missing. Where several rules hit one field, a single message remains,
// as for the access key with a line break.
test.each([
  { data: {}, wrong: { profileName: 'Required' } },
  { data: { profileName: ' a ' }, wrong: { profileName: 'Enter at least 2 characters' } },
  { data: { profileName: 'taken ' }, wrong: { profileName: 'A profile named taken already exists' } },
  { data: { profileName: 'a]b' }, wrong: { profileName: 'A name cannot hold brackets or control characters' } },
  { data: { profileName: 'new', awsSecretAccessKey: '  ' }, wrong: { awsSecretAccessKey: 'Required' } },
  {
    data: { profileName: 'new', awsAccessKeyId: 'A\ncredential_process=x' },
    wrong: { awsAccessKeyId: 'This has to be a single line' },
  },
  { data: { profileName: 'new', region: 'moon-1' }, wrong: { region: 'Choose one of the listed values' } },
  { data: { profileName: 'new' }, wrong: {} },
])('the form $data has the errors $wrong', ({ data, wrong }) => {
  // Spread last, the data of a case overrides the valid keys. The last case adds just a name and
  // so has no errors.
  const errors = findProfileErrors('accessSecretKeyPair', { ...keys, ...data }, ['taken']);
  expect(Object.fromEntries(errors)).toEqual(wrong);
});
