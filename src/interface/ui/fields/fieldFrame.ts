import { classNames } from '../classNames';

/** 28 px for bars, 32 px (the default of every field) or 36 px high. */
export type FieldSize = 'xs' | 'sm' | 'md';
/** Where a control stands in an `InputGroup`. */
export type AttachPosition = 'start' | 'middle' | 'end';

/** The frame of a single-line control. Its ring says focused, invalid or both. */
export const frameLook = classNames(
  'flex min-w-0 items-center rounded-field bg-raised text-body text-normal shadow-control',
  'inset-ring inset-ring-line-strong data-invalid:inset-ring-bad',
  'data-disabled:cursor-not-allowed data-disabled:opacity-50',
);

/** For frames with a text field in them: any focus shows. */
export const textFocusLook =
  'data-focus-within:inset-ring-2 data-focus-within:inset-ring-focus data-invalid:data-focus-within:inset-ring-bad';

export const frameSize: Record<FieldSize, string> = { xs: 'h-7 rounded-control text-bar', sm: 'h-8', md: 'h-9' };

const attachLook: Record<AttachPosition, string> = {
  start: 'rounded-r-none',
  middle: '-ml-px rounded-none',
  end: '-ml-px rounded-l-none',
};

/** Joins a frame to its neighbours in an `InputGroup`; the focused one lies on top, so that its ring shows whole. */
export function attachClassName(position: AttachPosition | undefined): string {
  return position ? `relative focus-within:z-1 ${attachLook[position]}` : '';
}
