/** The words of a name such as "myTable_2024": my, Table, 2024. */
function nameWords(text = ''): string[] {
  return text
    .replace(/[^A-Za-z0-9]+/g, ' ')
    .replace(/([a-z0-9])([A-Z])/g, '$1 $2')
    .split(' ')
    .filter(word => word !== '');
}

/** Fit for a type: "T" stands before a name that begins with no letter. */
export function pascalCaseName(text?: string): string {
  const name = nameWords(text)
    .map(word => word[0]!.toUpperCase() + word.slice(1))
    .join('');
  return /^[A-Za-z]/.test(name) ? name : `T${name}`;
}

/** Fit for a variable: "t_" stands before a name that begins with no letter. */
export function snakeCaseName(text?: string): string {
  const name = nameWords(text).join('_').toLowerCase();
  return /^[a-z]/.test(name) ? name : `t_${name}`;
}

/** Fit for a file; empty when the text has neither letters nor digits. */
export function kebabCaseName(text?: string): string {
  return nameWords(text).join('-').toLowerCase();
}
