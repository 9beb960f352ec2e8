/*
 * Checks two promises about private data: the browser connects to nothing but the program on this
 * machine, and other users get no access to the data directory. The first is read from the network
 * log that the browser writes, the second from the file modes after a restart. Each test starts a
 * program of its own.
 */
import { chmod, lstat, mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startProgram } from '../../support/program';

interface NetLog {
  constants: { logEventTypes: Record<string, number> };
  events: { type: number; params?: { address?: string; host?: string } }[];
}

/** Where the browser connected to, and whether it looked up names. The browser ends its log when it ends itself. */
function contactsIn({ constants, events }: NetLog): string[] {
  // The numbers of the event types are taken from the log itself, which lists them by name.
  const { TCP_CONNECT_ATTEMPT, HOST_RESOLVER_SYSTEM_TASK, HOST_RESOLVER_DNS_TASK } = constants.logEventTypes;
  const addresses = events.flatMap(({ type, params }) =>
    type === TCP_CONNECT_ATTEMPT && params?.address ? [params.address] : [],
  );
  const lookUps = events.filter(({ type }) => type === HOST_RESOLVER_SYSTEM_TASK || type === HOST_RESOLVER_DNS_TASK);
  // Repeated connections to one address count once, and all look-ups together become a single
  // entry. Five connections to one port and two look-ups give two entries.
  return [...new Set([...addresses, ...lookUps.map(() => 'a name server')])];
}

test('the browser talks to nobody but the program', async () => {
  const directory = await mkdtemp(join(tmpdir(), 'net-log-'));
  const file = join(directory, 'log.json');
  const program = await startProgram({
    environment: { SORVANTA_BROWSER_ARGUMENTS: `--remote-debugging-port=0 --log-net-log=${file}` },
  });
  await program.page.getByRole('heading').first().waitFor();
  await program.stop();
  const contacts = contactsIn(JSON.parse(await readFile(file, 'utf8')));
  expect(contacts).toEqual([expect.stringMatching(/^127\.0\.0\.1:\d+$/)]);
  await rm(directory, { recursive: true });
});

test('other users can read nothing of it, even where an earlier version let them', async () => {
  const program = await startProgram();
  const { dataDirectory } = program.home;
  // Opens the directory to everybody, so that the restart has something to close.
  await chmod(dataDirectory, 0o755);
  await program.restart();
  // What the browser keeps lies in a directory that is closed as a whole.
  const names = (await readdir(dataDirectory, { recursive: true })).filter(name => !name.startsWith('window/'));
  const open = await Promise.all(
    ['', ...names].map(async name => {
      // The empty name stands for the data directory itself. Links are not followed and are left
      // out, as their own mode says nothing about access.
      const entry = await lstat(join(dataDirectory, name));
      // The mask keeps the bits of group and others: 0o750 leaves 0o050 and is reported, 0o700
      // leaves 0 and is not.
      return (entry.isFile() || entry.isDirectory()) && entry.mode & 0o077 ? [name] : [];
    }),
  );
  // Shows that the listing did find files, since an empty one would pass the next check.
  expect(names).toContain('logs/main.log');
  expect(open.flat()).toEqual([]);
  await program.stop();
});
