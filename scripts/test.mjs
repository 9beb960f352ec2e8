// npm test: everything that must hold, the quick checks first. npm test -- FILE … runs only these test files.
import { mkdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import {
  checkNode,
  ensureBrowser,
  ensureBuild,
  ensureCleanSystems,
  ensurePackages,
  ensureScreen,
  run,
  say,
} from './setup.mjs';

const files = process.argv.slice(2);
const needsProgram = files.length === 0 || files.some(file => file.includes('e2e'));

checkNode();
ensurePackages();
if (files.length === 0) {
  say('Checking types');
  run('npx', ['tsc', '-b']);
  say('Checking who imports whom');
  run('node', ['scripts/checkImports.mjs']);
  say('Checking style');
  run('npx', ['biome', 'check', '--error-on-warnings', '.']);
}
if (needsProgram) {
  ensureBuild();
  await ensureBrowser();
  ensureScreen();
  ensureCleanSystems();
}
if (files.length > 0) {
  run('npx', ['vitest', 'run', ...files]);
} else {
  const totals = [runTests('unit', ['node', 'interface']), runTests('window', ['window'])];
  const sum = name => totals.reduce((total, result) => total + result[name], 0);
  console.log(`${sum('numPassedTests')} passed, ${sum('numFailedTests')} failed`);
}

function runTests(name, projects) {
  say(`Running ${name} tests`);
  const report = fileURLToPath(new URL(`../.cache/${name}-tests.json`, import.meta.url));
  mkdirSync(new URL('../.cache', import.meta.url), { recursive: true });
  run('npx', [
    'vitest',
    'run',
    ...projects.flatMap(project => ['--project', project]),
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${report}`,
  ]);
  return JSON.parse(readFileSync(report, 'utf8'));
}
