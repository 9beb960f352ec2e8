/*
 * What the page in the user's own browser and its server must agree on, beside the messages of transport.ts.
 */

/** Of one page at a time: requests without an answer. */
export const MAX_REQUESTS = 64;
/** Of what waits in one direction of a connection. */
export const MAX_WAITING_BYTES = 32 * 1024 * 1024;
/** Of one file. A session takes twice as much in all. */
export const MAX_UPLOAD_BYTES = 256 * 1024 * 1024;
export const UPLOAD_TOO_LARGE = 'Choose a file smaller than 256 MB';

const FILE_PREFIX = 'browser-file:';

/**
 * Names a file of a browser session in place of its path. The name of the file may follow the id, so that whoever gets
 * the reference knows the kind of the file and can show what it is called.
 */
export function fileReference(id: string, name?: string): string {
  return `${FILE_PREFIX}${id}${name ? `/${name}` : ''}`;
}

/** The id in a reference; a bare id is one as well. */
export function fileIdOf(reference: string): string {
  const [id = ''] = reference.replace(FILE_PREFIX, '').split('/');
  return id;
}

export function isFileReference(path: string): boolean {
  return path.startsWith(FILE_PREFIX);
}

/** How to show the path of a file to the user: in a browser it has nothing but a name. */
export function shownPath(path: string): string {
  return isFileReference(path) ? path.slice(path.indexOf('/') + 1) : path;
}
