// npm run demo: opens Sorvanta on a table server of its own with sample tables. Needs no AWS account.
import { checkNode, ensureBrowser, ensureBuild, ensurePackages, say } from './setup.mjs';

checkNode();
ensurePackages();
ensureBuild();
await ensureBrowser();
say('Filling sample tables');
const { runTypeScript } = await import('./runTypeScript.mjs');
process.exitCode = await runTypeScript({
  entry: 'scripts/demoProgram.ts',
  environment: { AWS_SDK_JS_NODE_VERSION_SUPPORT_WARNING_DISABLED: 'true' },
});
