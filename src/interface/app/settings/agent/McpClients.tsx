/*
 * Lists a configuration for each client with a button that copies it. The texts are built twice
 * from the same address: once with the token as it may be shown, once with the real one, so a
 * masked token on screen never ends up in the clipboard.
 */
import type { McpServerStatus } from '../../../../shared/protocol/agent';
import { Button, CodeBlock, HelperText, PanelFrame } from '../../../ui';
import { SettingBlock } from '../parts/SettingBlock';
import { clientConfigurations } from './clientConfigurations';
import { copyWithNotice } from './copyWithNotice';

/** What the user copies into AI tools; the copies always have the whole token. */
export function McpClients({ status, shownToken }: { status: McpServerStatus; shownToken: string }) {
  const { url, token } = status;
  // Paired with the shown list by index. Both calls must therefore give the same entries in the
  // same order, whatever the token is; otherwise a button would copy another client's text.
  const copied = clientConfigurations(url, token);
  return (
    <SettingBlock
      title="Connect a client"
      hint="Tools: list_profiles, list_tables, describe_table, scan, query, get_item, partiql, explain_query and, when writes are allowed, put_item, update_item, delete_item, batch_write. Resources: sorvanta://profiles and sorvanta://table/{profile}/{region}/{table}/schema."
    >
      {clientConfigurations(url, shownToken).map(({ title, file, hint, text }, index) => (
        <section key={title} aria-label={title} className="mb-3 flex flex-col gap-1.5">
          <div className="flex items-end gap-2">
            <div className="min-w-0 flex-1">
              <h4 className="font-medium">
                {title}
                {file && <span className="ml-2 font-code text-bar text-faint">{file}</span>}
              </h4>
              <HelperText>{hint}</HelperText>
            </div>
            <Button
              size="xs"
              aria-label={`Copy ${title} configuration`}
              onClick={() => void copyWithNotice(copied[index]!.text, `${title} configuration`)}
            >
              Copy
            </Button>
          </div>
          <PanelFrame>
            <CodeBlock tabIndex={0}>{text}</CodeBlock>
          </PanelFrame>
        </section>
      ))}
    </SettingBlock>
  );
}
