import { realpath } from 'node:fs/promises';
import { type TemporaryFileOptions, TemporaryTextFile } from './TemporaryTextFile';

export type CreateFile = () => TemporaryTextFile;

/**
 * Puts a new file in the place of the destination once it is complete. `write` gives back the file to use,
 * closed; it may create others on the way. When it fails, the destination stays as it was and all of them go.
 * A link stays a link: the file that it leads to is replaced.
 */
export async function replaceFile(
  options: TemporaryFileOptions,
  write: (create: CreateFile) => Promise<TemporaryTextFile>,
): Promise<void> {
  const destination = await realpath(options.destination).catch(() => options.destination);
  const files: TemporaryTextFile[] = [];
  const create = () => {
    const file = new TemporaryTextFile({ ...options, destination });
    files.push(file);
    return file;
  };
  try {
    const file = await write(create);
    await file.replaceDestination();
  } catch (failure) {
    nameDestination(failure, options.destination);
    throw failure;
  } finally {
    await Promise.all(files.map(file => file.discard()));
  }
}

/** Names the file that the user has chosen, and not one that they never heard of. */
function nameDestination(failure: unknown, destination: string): void {
  if (!(failure instanceof Error && 'syscall' in failure)) return;
  failure.message = failure.message.replace(/, \w+( '.*')?$/s, () => `, '${destination}'`);
}
