import { readFileSync } from 'node:fs';

/** src/interface/public/icon.svg, drawn with 256 pixels. */
const png = () => readFileSync(new URL('./icon.png', import.meta.url));

/** The icon as Windows takes it: a list of one picture. */
export function icoOf() {
  const picture = png();
  const header = Buffer.alloc(22);
  header.writeUInt16LE(1, 2);
  header.writeUInt16LE(1, 4);
  // A width and height of 0 stand for 256.
  header.writeUInt16LE(1, 10);
  header.writeUInt16LE(32, 12);
  header.writeUInt32LE(picture.length, 14);
  header.writeUInt32LE(header.length, 18);
  return Buffer.concat([header, picture]);
}

/** The icon as macOS takes it: "ic08" is a picture of 256 pixels. */
export function icnsOf() {
  const picture = png();
  const header = Buffer.alloc(16);
  header.write('icns', 0, 'latin1');
  header.writeUInt32BE(header.length + picture.length, 4);
  header.write('ic08', 8, 'latin1');
  header.writeUInt32BE(8 + picture.length, 12);
  return Buffer.concat([header, picture]);
}
