import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { assemble, manifest } from './assemble.mjs';
import { icoOf } from './icons.mjs';
import { runQuietly } from './runtimes.mjs';

const { name, productName, version } = manifest;

/** An installer for the user who runs it; it asks for no rights of an administrator. */
export function makeWindowsInstaller({ target, work, output }) {
  const folder = join(work, 'windows');
  const node = assemble(target, folder);
  writeFileSync(node, withoutConsole(readFileSync(node)));
  writeFileSync(join(folder, `${name}.ico`), icoOf());
  const file = join(output, `${productName}-${version}-setup.exe`);
  const values = { NAME: productName, VERSION: version, SOURCE: folder, ICON: `${name}.ico`, OUTPUT: file };
  runQuietly('makensis', [
    '-V2',
    ...Object.entries(values).map(([key, value]) => `-D${key}=${value}`),
    fileURLToPath(new URL('./windows.nsi', import.meta.url)),
  ]);
  return file;
}

/** Windows opens a console for a program whose header asks for one. */
function withoutConsole(program) {
  const header = program.readUInt32LE(0x3c);
  const subsystem = header + 0x5c;
  if (program.toString('latin1', header, header + 4) !== 'PE\0\0' || program.readUInt16LE(subsystem) !== 3) {
    throw new Error('The Node of Windows is not built as expected.');
  }
  program.writeUInt16LE(2, subsystem);
  // The signature at its end no longer holds, and a wrong one is worse than none to what looks for viruses.
  const signature = header + 0xa8;
  const [start, length] = [program.readUInt32LE(signature), program.readUInt32LE(signature + 4)];
  program.writeBigUInt64LE(0n, signature);
  return start + length === program.length ? program.subarray(0, start) : program;
}
