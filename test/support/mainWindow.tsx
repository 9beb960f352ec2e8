import { act, render, screen } from '@testing-library/react';
import { MainWindow } from '../../src/interface/app/root/start/MainWindow';
import { setPlatform } from '../../src/interface/platform';
import type { Events } from '../../src/shared/protocol/channels';
import type { ProfileSummary } from '../../src/shared/protocol/connections';
import type { PayloadArguments } from '../../src/shared/protocol/messaging';
import type { TableDescription } from '../../src/shared/protocol/tables';
import { parseTablePath } from '../../src/shared/text/tablePath';
import { createFakePlatform, type FakePlatform } from './fakePlatform';

export interface OpenWindow extends FakePlatform {
  /** A message from the backend, up to the redrawn page. */
  tell<C extends keyof Events>(channel: C, ...payload: PayloadArguments<Events[C]>): void;
}

/** A profile with the tables orders and users in eu-west-1. */
export function profileWith(name: string, facts: Partial<ProfileSummary> = {}): ProfileSummary {
  const regions = [{ name: 'eu-west-1', tables: [{ tableName: 'orders' }, { tableName: 'users' }] }];
  return { name, regions, sso: false, authenticationRequired: false, localEndpoint: false, ...facts };
}

/** Draws the main window over a backend that knows the profiles and describes any of their tables. */
export function openMainWindow(profiles: ProfileSummary[] = [profileWith('dev')]): OpenWindow {
  // jsdom has no layout to scroll in.
  Element.prototype.scrollIntoView ??= () => {};
  const fake = createFakePlatform();
  setPlatform(fake);
  fake.onSend('TABLE_DETAILS_REQUEST', ({ tablePath, key }) => {
    fake.emit('TABLE_DETAILS_RESULT', { path: tablePath, key, Table: describeTable(tablePath) });
  });
  render(<MainWindow />);
  const window: OpenWindow = { ...fake, tell: (channel, ...payload) => act(() => fake.emit(channel, ...payload)) };
  window.tell('PROFILES_RESULT', profiles);
  return window;
}

function describeTable(tablePath: string): TableDescription {
  return {
    TableName: parseTablePath(tablePath).tableName,
    KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' }],
    AttributeDefinitions: [{ AttributeName: 'id', AttributeType: 'S' }],
  };
}

export function press(name: string | RegExp): void {
  act(() => screen.getByRole('button', { name }).click());
}
