/** Pages about the program. A button without an address is left out, so that nobody can press what goes nowhere. */
export const productLinks: { support?: string; issues?: string } = {};
