/*
 * Makes the packages for Linux: a deb, an rpm and an archive to unpack anywhere. Each maker lays
 * out a tree below its own folder in `work`, has `assemble` fill in the program with its Node,
 * calls the system's packing tool and returns the path of the result in `output`. The deb and the
 * rpm share `installInto`, so both install the same files; the archive has a start script that
 * finds its own place. The tools `dpkg-deb`, `rpmbuild` and `tar` must be installed for the format
 * that is made.
 */
import { chmodSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { assemble, manifest } from './assemble.mjs';
import { runQuietly } from './runtimes.mjs';

const { name, productName, version, description } = manifest;
const icon = fileURLToPath(new URL('../../src/interface/public/icon.svg', import.meta.url));

/** Any of the family draws the windows, so any of them will do. */
const BROWSERS = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome-beta',
  'microsoft-edge-stable',
  'brave-browser',
];

/** The browser names a window after the address that it opened with; by that, the task bar finds its entry. */
const DESKTOP_ENTRY = `[Desktop Entry]
Type=Application
Name=${productName}
Comment=${description}
Exec=${name}
Icon=${name}
Terminal=false
StartupWMClass=${name}.localhost__boot
Categories=Development;Database;
Keywords=AWS;DynamoDB;NoSQL;
`;

/** The program as a package has it on the user's machine, below `root`. */
function installInto(root, target) {
  // Relative, because it is used twice: joined to `root` while packing, and with a slash before it
  // in the start script, which runs on the user's machine.
  const place = `usr/lib/${name}`;
  assemble(target, join(root, place));
  // `exec` puts Node in the place of the shell, so signals and the exit code pass directly between
  // it and the caller.
  write(join(root, `usr/bin/${name}`), `#!/bin/sh\nexec /${place}/node /${place}/launch.mjs "$@"\n`, 0o755);
  write(join(root, `usr/share/applications/${name}.desktop`), DESKTOP_ENTRY);
  write(join(root, `usr/share/icons/hicolor/scalable/apps/${name}.svg`), readFileSync(icon));
}

export function makeDeb({ target, work, output }) {
  const root = join(work, 'deb');
  // `assemble` empties only the program's own folder. Without this, files of an earlier run
  // elsewhere in the tree would be packed as well.
  rmSync(root, { recursive: true, force: true });
  installInto(root, target);
  // The size is given in KiB, rounded up: 2500 bytes become 3. It is taken after the files are in
  // place and before `DEBIAN` exists, so the control file does not count.
  const control = [
    `Package: ${name}`,
    `Version: ${version}`,
    `Architecture: ${target === 'linux-arm64' ? 'arm64' : 'amd64'}`,
    'Section: database',
    'Priority: optional',
    `Maintainer: ${productName}`,
    `Installed-Size: ${Math.ceil(sizeOf(root) / 1024)}`,
    `Depends: libc6 (>= 2.28), libstdc++6, ${BROWSERS.join(' | ')}`,
    'Recommends: zenity | kdialog',
    `Description: ${description}`,
  ];
  write(join(root, 'DEBIAN/control'), `${control.join('\n')}\n`);
  const file = join(output, `${name}_${version}_${target === 'linux-arm64' ? 'arm64' : 'amd64'}.deb`);
  // The files belong to root in the package, whoever builds it.
  runQuietly('dpkg-deb', ['--root-owner-group', '-Zxz', '-z3', '--build', root, file]);
  return file;
}

export function makeRpm({ target, work, output }) {
  const root = join(work, 'rpm');
  const architecture = target === 'linux-arm64' ? 'aarch64' : 'x86_64';
  rmSync(root, { recursive: true, force: true });
  // A folder of its own, because the spec and the build directory also lie below `root` and must
  // stay out of the package.
  installInto(join(root, 'files'), target);
  const browsers = BROWSERS.filter(browser => browser !== 'chromium-browser');
  // `${...}` is filled in here, while `%{...}` is left for rpmbuild. With `AutoReqProv: no`
  // nothing is derived from the binaries, so what the program needs must be listed by hand. The
  // empty `__os_install_post` leaves out the usual later steps, such as stripping, and packs Node
  // as it came. The list under `%files` must match what `installInto` writes: rpmbuild fails on a
  // listed file that is absent and on an installed one that is not listed.
  const spec = `Name: ${name}
Version: ${version}
Release: 1
Summary: ${description}
License: Proprietary
AutoReqProv: no
Requires: libstdc++.so.6()(64bit)
Requires: (${browsers.join(' or ')})
Recommends: zenity
%global _build_id_links none
%global __os_install_post %{nil}
%global _binary_payload w3T0.xzdio
%description
${description}
%install
cp -a ${join(root, 'files')}/. %{buildroot}/
%files
/usr/lib/${name}
/usr/bin/${name}
/usr/share/applications/${name}.desktop
/usr/share/icons/hicolor/scalable/apps/${name}.svg
`;
  write(join(root, `${name}.spec`), spec);
  // `_rpmfilename` puts the file directly into `output`, without a subfolder for the architecture.
  // It must agree with the path that is returned below.
  runQuietly('rpmbuild', [
    '-bb',
    '--target',
    architecture,
    '--define',
    `_topdir ${join(root, 'build')}`,
    '--define',
    `_rpmdir ${output}`,
    '--define',
    '_rpmfilename %{NAME}-%{VERSION}.%{ARCH}.rpm',
    join(root, `${name}.spec`),
  ]);
  return join(output, `${name}-${version}.${architecture}.rpm`);
}

/** Runs where it is unpacked. */
export function makeTar({ target, work, output }) {
  const folder = `${name}-${version}`;
  const root = join(work, 'tar');
  // This clears the folder of this version only. Another version may remain beside it in `root`,
  // but `tar` is given this folder by name.
  assemble(target, join(root, folder));
  const start = '#!/bin/sh\nfile=$(readlink -f "$0")\nhere=${file%/*}\nexec "$here/node" "$here/launch.mjs" "$@"\n';
  write(join(root, folder, name), start, 0o755);
  const file = join(output, `${folder}-${target}.tar.gz`);
  runQuietly('tar', ['-czf', file, '--owner=0', '--group=0', '-C', root, folder]);
  return file;
}

function write(path, text, mode = 0o644) {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, text);
  // Set separately, because the mode given when a file is created is cut down by the umask and has
  // no effect on a file that exists.
  chmodSync(path, mode);
}

/**
 * Adds up the bytes of the regular files at all depths; directories and links count nothing. Node
 * versions without `parentPath` give the directory of an entry as `path`.
 */
function sizeOf(folder) {
  const entries = readdirSync(folder, { withFileTypes: true, recursive: true });
  return entries
    .filter(entry => entry.isFile())
    .reduce((sum, entry) => sum + statSync(join(entry.parentPath ?? entry.path, entry.name)).size, 0);
}
