/*
 * Edits the paths of the AWS config and credentials files. Typing changes local drafts only; Apply
 * and Reset both go through apply, which stores the two paths, sends them over the channel and
 * then requests the profiles again. An empty path stands for no override, which is how Reset
 * works.
 */
import { useContext, useState } from 'react';
import { platform } from '../../../platform';
import { notifySuccess } from '../../../state/Notifications';
import { TabsContext } from '../../../state/tabs';
import { Button, HelperText, Input } from '../../../ui';
import { SettingBlock } from '../parts/SettingBlock';
import { useTextSetting } from '../parts/useSetting';

export function AwsFiles() {
  const { dispatch } = useContext(TabsContext.storeContext);
  const [configFile, setConfigFile] = useTextSetting('customConfigFile');
  const [credentialsFile, setCredentialsFile] = useTextSetting('customCredentialsFile');
  // Drafts that start from the stored paths. Typing alone neither stores nor sends anything, so no
  // reload starts on a half-written path.
  const [typedConfig, setTypedConfig] = useState(configFile);
  const [typedCredentials, setTypedCredentials] = useState(credentialsFile);

  // Takes the paths as arguments rather than reading the drafts, so that Reset can pass two empty
  // strings through the same steps.
  function apply(config: string, credentials: string): void {
    // Trimmed once for both the settings and the channel, so they agree. A path of blanks becomes
    // empty and counts as no override.
    const paths = { configFile: config.trim(), sharedCredentialsFile: credentials.trim() };
    setConfigFile(paths.configFile);
    setCredentialsFile(paths.sharedCredentialsFile);
    platform.channelClient.send('SET_CUSTOM_CONFIG_AND_CREDENTIALS_PATHS', paths);
    // One path is enough: a config file with empty credentials still gives the message about
    // custom paths.
    const isCustom = paths.configFile !== '' || paths.sharedCredentialsFile !== '';
    notifySuccess(
      isCustom
        ? 'Custom AWS file paths saved. Reloading profiles...'
        : 'AWS file paths reset to defaults. Reloading profiles...',
    );
    // Last, because the reload is meant to follow the new paths; requested earlier, it would go
    // out ahead of them.
    dispatch({ type: 'PROFILES_REQUEST' });
  }

  return (
    <SettingBlock title="AWS config and credentials files">
      <Input
        id="customConfigFile"
        label="Custom AWS config file path"
        placeholder="Leave empty to use ~/.aws/config or AWS_CONFIG_FILE"
        value={typedConfig}
        onChange={setTypedConfig}
      />
      <Input
        id="customCredentialsFile"
        label="Custom AWS credentials file path"
        placeholder="Leave empty to use ~/.aws/credentials or AWS_SHARED_CREDENTIALS_FILE"
        value={typedCredentials}
        onChange={setTypedCredentials}
      />
      <HelperText>
        Absolute paths of the AWS files Sorvanta reads and "Add profile" writes to. Reset clears the overrides.
      </HelperText>
      <div className="flex flex-wrap gap-2">
        <Button variant="accent" onClick={() => apply(typedConfig, typedCredentials)}>
          Apply paths
        </Button>
        <Button onClick={() => apply('', '')}>Reset to defaults</Button>
      </div>
    </SettingBlock>
  );
}
