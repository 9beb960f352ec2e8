import { chmodSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { assemble, manifest } from './assemble.mjs';
import { icnsOf } from './icons.mjs';
import { runQuietly } from './runtimes.mjs';

const { name, productName, version } = manifest;

/** An application bundle in an archive; whoever unpacks it moves it to the applications. */
export function makeMacBundle({ target, work, output }) {
  const root = join(work, target);
  const contents = join(root, `${productName}.app`, 'Contents');
  rmSync(root, { recursive: true, force: true });
  assemble(target, join(contents, 'Resources/program'));
  mkdirSync(join(contents, 'MacOS'));
  const start =
    '#!/bin/sh\nhere=$(cd "$(dirname "$0")/../Resources/program" && pwd)\nexec "$here/node" "$here/launch.mjs" "$@"\n';
  writeFileSync(join(contents, 'MacOS', name), start);
  chmodSync(join(contents, 'MacOS', name), 0o755);
  writeFileSync(join(contents, 'Resources', `${name}.icns`), icnsOf());
  writeFileSync(join(contents, 'Info.plist'), propertyList());
  const file = join(output, `${productName}-${version}-${target}.tar.gz`);
  runQuietly('tar', ['-czf', file, '--owner=0', '--group=0', '-C', root, `${productName}.app`]);
  return file;
}

function propertyList() {
  const texts = {
    CFBundleName: productName,
    CFBundleDisplayName: productName,
    CFBundleIdentifier: `app.${name}.desktop`,
    CFBundleVersion: version,
    CFBundleShortVersionString: version,
    CFBundlePackageType: 'APPL',
    CFBundleExecutable: name,
    CFBundleIconFile: name,
    LSMinimumSystemVersion: '13.5',
    // The windows are the browser's. Without this, an icon of ours would wait beside its icon for a window.
    LSUIElement: '1',
  };
  const lines = Object.entries(texts).map(([key, text]) => `  <key>${key}</key>\n  <string>${text}</string>`);
  return `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
${lines.join('\n')}
</dict>
</plist>
`;
}
