/** Runs code that may use these values by their names, and gives the value of its last statement. */
export function evaluate(code: string, names: Readonly<Record<string, unknown>>): unknown {
  // In a function of its own the code neither sees the variables around it nor leaves any behind.
  const run = new Function(...Object.keys(names), 'return eval(arguments[arguments.length - 1])');
  return run(...Object.values(names), code);
}
