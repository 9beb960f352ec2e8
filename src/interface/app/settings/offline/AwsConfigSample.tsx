/*
 * Shows a sample AWS profile with an endpoint of its own and lets the user copy it; no setting is
 * read or written here.
 */
import { copyText } from '../../../state/copyText';
import { notifyInfo } from '../../../state/Notifications';
import { Button, CodeBlock, HelperText, PanelFrame } from '../../../ui';
import { SettingBlock } from '../parts/SettingBlock';

/**
 * One constant feeds both the block and the copy button, so the two cannot differ. Host and port
 * remain placeholders for the user to fill in.
 */
const SAMPLE = '[profile dynamodb-proxy]\nsource_profile=default\ndynamodb_endpoint_url=http://<host or ip>:<port>';

export function AwsConfigSample() {
  return (
    <SettingBlock title="AWS config">
      <HelperText className="@xl:mt-1.5">You can alternatively keep an endpoint in your AWS config:</HelperText>
      <PanelFrame className="flex items-start bg-panel">
        <CodeBlock className="flex-1 select-text">{SAMPLE}</CodeBlock>
        <Button size="xs" className="m-2" onClick={() => copyText(SAMPLE, () => notifyInfo('Copied to clipboard'))}>
          Copy
        </Button>
      </PanelFrame>
    </SettingBlock>
  );
}
