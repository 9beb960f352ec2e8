import type { ShellPage } from '../../types';

/** Lets the browser show its own dialog, which is the system's, and asks it for the path of the chosen file. */
export async function chooseFile(page: ShellPage, extensions: readonly string[]): Promise<string | undefined> {
  const accept = extensions.includes('*') ? '' : extensions.map(extension => `.${extension}`).join(',');
  const session = await page.session();
  const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
    expression: `(${chooseInPage})(${JSON.stringify(accept)})`,
    awaitPromise: true,
    // Without a click of the user, the browser would refuse to show the dialog.
    userGesture: true,
  });
  if (exceptionDetails) throw new Error(exceptionDetails.text);
  if (!result.objectId) return undefined;
  const { path } = await session.send('DOM.getFileInfo', { objectId: result.objectId });
  await session.send('Runtime.releaseObject', { objectId: result.objectId });
  return path;
}

/** Runs in the page. The element stays in it meanwhile, because the browser forgets one that nobody holds. */
const chooseInPage = `accept => new Promise(resolve => {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept, hidden: true });
  const end = file => { input.remove(); resolve(file); };
  input.onchange = () => end(input.files[0]);
  input.oncancel = () => end();
  document.documentElement.append(input);
  input.click();
})`;
