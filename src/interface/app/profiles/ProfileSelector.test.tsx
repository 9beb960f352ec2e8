/*
 * Checks that the selector hands its default value to the callback at first and again once that
 * value changes, and that a choice of the user goes to the same callback.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { ProfileSelector } from './ProfileSelector';

test('the profile of the tab is announced when the tab changes, and another one when the user chooses it', () => {
  const announced: string[] = [];
  const selector = (name: string) => (
    <ProfileSelector
      defaultValue={name}
      selectedValue={name}
      options={['dev', 'prod', 'test']}
      onValueChange={profile => announced.push(profile)}
    />
  );
  const { rerender } = render(selector('dev'));
  // The effect depends on the name alone, so an equal one announces nothing.
  rerender(selector('dev'));
  rerender(selector('prod'));
  const select = screen.getByLabelText<HTMLSelectElement>('Active profile');
  fireEvent.change(select, { target: { value: 'test' } });
  expect(announced).toEqual(['dev', 'prod', 'test']);
  // The select is controlled: it stays at 'prod' until the parent passes another `selectedValue`.
  expect(select.value).toBe('prod');
});
