/** Fills the cell with a text, which ends in dots where there is no room for more. */
export const valueLook = 'block size-full truncate px-2.5 text-left leading-[25px]';
