/** JavaScript in even writing, without semicolons at the ends of statements. Fails with a `SyntaxError` when it has a mistake. */
export async function formatJavaScript(code: string): Promise<string> {
  // The formatter is large, and many users never need it.
  const [{ format }, babel, estree] = await Promise.all([
    import('prettier/standalone'),
    import('prettier/plugins/babel'),
    import('prettier/plugins/estree'),
  ]);
  return format(code, { semi: false, parser: 'babel', plugins: [babel, estree] });
}
