/*
 * Edits the port that the connection test turns to when no endpoints are listed.
 */
import { DigitsInput } from '../parts/DigitsInput';
import { SettingBlock } from '../parts/SettingBlock';
import { useSetting } from '../parts/useSetting';

export function LocalPort() {
  // An emptied field is stored as null, while DigitsInput knows only undefined for no number,
  // hence the conversion both ways.
  const [port, setPort] = useSetting('port');
  return (
    <SettingBlock
      title="Legacy DynamoDB Local Port"
      hint="Kept for compatibility. DynamoDB Local and dynamodb-offline commonly use 8000; current LocalStack commonly uses 4566."
    >
      <DigitsInput
        id="dynamoDBOfflinePort"
        aria-label="DynamoDB Local port"
        className="w-40"
        value={port ?? undefined}
        onChange={typed => setPort(typed ?? null)}
      />
    </SettingBlock>
  );
}
