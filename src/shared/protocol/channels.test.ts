import { expect, test } from 'vitest';
import { BACKGROUND_EVENT_CHANNELS, DESKTOP_SERVICE_CHANNELS, UI_COMMANDS } from './channels';

test('UI commands are told apart from each other and from every other event', () => {
  expect(new Set(UI_COMMANDS).size).toBe(UI_COMMANDS.length);
  expect(UI_COMMANDS.filter(command => !/^UI(\/[A-Z]+(_[A-Z]+)*)+$/.test(command))).toEqual([]);
});

test('no channel that a browser session shares with the main process is listed twice', () => {
  const shared: string[] = [...BACKGROUND_EVENT_CHANNELS, ...DESKTOP_SERVICE_CHANNELS];
  expect(new Set(shared).size).toBe(shared.length);
});
