// npm start: opens Sorvanta, after setting up what is missing.
import { checkNode, ensureBrowser, ensureBuild, ensurePackages } from './setup.mjs';

checkNode();
ensurePackages();
ensureBuild();
// Without a screen there is no window, and the user's browser elsewhere shows the program.
const { hasScreen } = await import('../dist/findBrowser.js');
if (hasScreen()) await ensureBrowser();
await import('../dist/main.js');
