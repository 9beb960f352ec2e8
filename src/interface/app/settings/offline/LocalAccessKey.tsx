/*
 * Edits the access key for local databases, storing it with every edit.
 */
import { Input } from '../../../ui';
import { SettingBlock } from '../parts/SettingBlock';
import { useTextSetting } from '../parts/useSetting';

export function LocalAccessKey() {
  // A stored value that is no text arrives as an empty one, so the field gets a string in any
  // case. Spaces stay in the setting; useConnectionTest trims them when it sends the key.
  const [accessKey, setAccessKey] = useTextSetting('overrideAccessKey');
  return (
    <SettingBlock
      title="DynamoDB Local Override Access Key"
      hint="Set this only when local table separation depends on a specific access key. Discovery, &quot;Test connection&quot; and table requests all sign with it. DynamoDB Local 2.x and later only accept letters and digits in access key IDs. The value is never written to logs."
    >
      <Input
        id="dynamoDBOfflineAccessKey"
        aria-label="DynamoDB Local override access key"
        value={accessKey}
        onChange={setAccessKey}
      />
    </SettingBlock>
  );
}
