// npm start: opens Sorvanta, after setting up what is missing.
import { checkNode, ensureBrowser, ensureBuild, ensurePackages } from './setup.mjs';

checkNode();
ensurePackages();
ensureBuild();
await ensureBrowser();
await import('../dist/main.js');
