/*
 * Edits the regions of local databases as one line of text, storing them as a list with every
 * edit.
 */
import { useState } from 'react';
import { Input } from '../../../ui';
import { getSetting, setSetting } from '../../../utils/SettingsProvider';
import { textsOf } from '../../profiles/textsOf';
import { parseListInput } from '../parts/parseListInput';
import { SettingBlock } from '../parts/SettingBlock';

export function LocalRegions() {
  // Read once, when the component mounts; afterwards the typed text leads, and the list follows it
  // without blanks and repeats. The first entry is the region of the connection test.
  const [text, setText] = useState(() => textsOf(getSetting('regions')).join(','));

  function change(typed: string): void {
    setText(typed);
    setSetting('regions', parseListInput(typed));
  }

  return (
    <SettingBlock
      title="DynamoDB Local Regions"
      hint="Comma separated. Local tables are grouped by the endpoint-specific region used to create them."
    >
      <Input id="dynamoDBOfflineRegions" aria-label="DynamoDB Local regions" value={text} onChange={change} />
    </SettingBlock>
  );
}
