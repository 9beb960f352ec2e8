/*
 * Edits the list of local endpoints and tests whether they answer. Each edit goes into the stored
 * settings, from which useConnectionTest takes the addresses when the button is pressed, so the
 * test needs no arguments.
 */
import { useState } from 'react';
import type { EndpointTestResult } from '../../../../shared/protocol/connections';
import { Button, Callout, HelperText, Input } from '../../../ui';
import { getSetting, setSetting } from '../../../utils/SettingsProvider';
import { textsOf } from '../../profiles/textsOf';
import { parseListInput } from '../parts/parseListInput';
import { SettingBlock } from '../parts/SettingBlock';
import { useConnectionTest } from './useConnectionTest';

export function LocalEndpoints() {
  // Holds the text as typed, apart from the stored list. Were the field drawn from the list,
  // typing "b," would give back "b" and the comma could never be entered.
  const [text, setText] = useState(() => textsOf(getSetting('localEndpoints')).join(', '));
  const test = useConnectionTest();

  function change(typed: string): void {
    setText(typed);
    setSetting('localEndpoints', parseListInput(typed));
    // The results shown belong to the former addresses.
    test.clearResults();
  }

  return (
    <SettingBlock title="DynamoDB-compatible Endpoints">
      <Input
        id="dynamoDBLocalEndpoints"
        aria-label="DynamoDB-compatible endpoints"
        placeholder="http://localhost:8000, http://localhost:4566"
        value={text}
        onChange={change}
      />
      <HelperText>
        Comma-separated HTTP/HTTPS URLs are attempted first. Hostnames, IPv4, bracketed IPv6, custom ports and
        Docker/container hostnames are supported.
      </HelperText>
      <Button className="self-start" minWidth="116px" isLoading={test.isTesting} onClick={test.start}>
        {test.isTesting ? 'Testing...' : 'Test connection'}
      </Button>
      {test.results.map(result => (
        <Callout key={result.endpoint} role="status" icon tone={result.ok ? 'success' : 'danger'}>
          {describeResult(result)}
        </Callout>
      ))}
      <HelperText>
        Sorvanta also looks for databases by itself: on localhost at the port above, at 8000, at 4566 (LocalStack) and
        at 4569 (older LocalStack), and on host.docker.internal at 8000 and 4566. It never scans port ranges or other
        network hosts.
      </HelperText>
    </SettingBlock>
  );
}

function describeResult(result: EndpointTestResult): string {
  if (!result.ok) return `${result.endpoint}: ${result.message || 'Connection failed.'}`;
  const { endpoint, latencyMs, service, version } = result;
  return `Connected to ${endpoint} in ${latencyMs} ms: ${service || 'DynamoDB-compatible'}${version ? ` (${version})` : ''}`;
}
