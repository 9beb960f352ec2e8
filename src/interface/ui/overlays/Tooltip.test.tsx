/*
 * These tests fix when a Tooltip opens and closes under pointer and keyboard, with fake timers in
 * place of real waiting. Each calls show for a rendered trigger and the gestures on it, then
 * checks for the tooltip role.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Button } from '../actions/Button';
import { Tooltip, type TooltipProps } from './Tooltip';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  // Unmounting comes first, so that timers cleared on unmount still belong to the fake clock.
  cleanup();
  vi.useRealTimers();
});

function show(props: Partial<TooltipProps> = {}) {
  render(
    <Tooltip title="Save all" {...props}>
      <Button>Save</Button>
    </Tooltip>,
  );
  const trigger = screen.getByRole('button');
  return {
    hover() {
      // The move makes the pointer the latest input before the trigger is entered; after
      // reachWithTab that would still be the Tab key.
      fireEvent.pointerMove(document.body, { pointerType: 'mouse' });
      fireEvent.pointerEnter(trigger, { pointerType: 'mouse' });
    },
    leave: () => fireEvent.pointerLeave(trigger, { pointerType: 'mouse' }),
    reachWithTab() {
      fireEvent.keyDown(document.body, { key: 'Tab' });
      act(() => trigger.focus());
    },
    blur: () => act(() => trigger.blur()),
  };
}

/**
 * Wrapped in act so that state set by a timer is rendered before the next check.
 */
const wait = (milliseconds: number) => act(() => vi.advanceTimersByTime(milliseconds));
const isOpen = () => screen.queryByRole('tooltip') !== null;

test('the pointer waits for the delay, and leaving before it opens nothing', () => {
  const { hover, leave } = show();
  hover();
  wait(900);
  leave();
  wait(5000);
  expect(isOpen()).toBe(false);

  hover();
  // 999 ms is one short of the default delay of 1000, so the next millisecond opens it.
  wait(999);
  expect(isOpen()).toBe(false);
  wait(1);
  expect(isOpen()).toBe(true);
  leave();
  expect(isOpen()).toBe(false);
});

test('the keyboard opens it at once, after which the pointer waits again', () => {
  const { hover, reachWithTab, blur } = show();
  reachWithTab();
  expect(isOpen()).toBe(true);
  blur();
  expect(isOpen()).toBe(false);
  // No time passes here: a tooltip shown a moment ago does not spare the pointer its delay.
  hover();
  expect(isOpen()).toBe(false);
});

test('without a delay it opens at once', () => {
  const { hover } = show({ delay: 0 });
  hover();
  expect(isOpen()).toBe(true);
});

test('disabled it never opens', () => {
  const { hover, reachWithTab } = show({ delay: 0, isDisabled: true });
  hover();
  reachWithTab();
  wait(5000);
  expect(isOpen()).toBe(false);
});
