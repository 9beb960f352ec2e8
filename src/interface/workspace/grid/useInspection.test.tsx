/*
 * Renders the dialog of `useInspection` through a small component and checks that a partly loaded
 * attribute is left out, both when one row is explored and when two are compared.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { type Inspection, useInspection } from './useInspection';

/**
 * Set anew at each render, so the test calls the functions of the latest one.
 */
let inspection: Inspection;

function Rows() {
  inspection = useInspection({
    isPartial: true,
    partialAttributes: ['meals'],
    isChanged: () => false,
    onFilter: () => {},
    onAddColumn: () => {},
  });
  return inspection.dialog;
}

test('an element of a list that is loaded in part is not shown at another place than its own', () => {
  render(<Rows />);
  const row = { id: 1, meals: ['hay'] };
  act(() => inspection.explorePaths(row));
  expect(screen.getByRole('table').textContent).toContain('id');
  expect(screen.getByRole('table').textContent).not.toContain('meals');
  expect(screen.getByText('Not listed, since only a part was asked for: meals.')).toBeTruthy();
  // The rows differ in `meals` as well, so a comparison that kept it would have something to show.
  act(() => inspection.compare([row, { id: 2, meals: ['dry'] }]));
  expect(screen.getByRole('table', { name: 'Item differences' }).textContent).not.toContain('meals');
});
