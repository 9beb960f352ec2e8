/** Fills the cell with a text, blanks included, which ends in dots where there is no room for more. */
export const valueLook = 'block size-full overflow-hidden text-ellipsis whitespace-pre px-2.5 text-left leading-[25px]';
