import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';

export interface ProgramAnswer {
  output?: string;
  exitCode?: number;
}

export interface FakePrograms {
  directory: string;
  /** Has the programs first on its path. */
  environment: NodeJS.ProcessEnv;
  /** Adds a program that gives these answers in turn, the last one for ever. */
  add(name: string, ...answers: ProgramAnswer[]): Promise<void>;
  /** The arguments of every call so far. */
  calls(name: string): Promise<string[][]>;
  dispose(): Promise<void>;
}

/** Programs of the system that only note how they are called. */
export async function createFakePrograms(): Promise<FakePrograms> {
  const directory = await mkdtemp(join(tmpdir(), 'programs-'));
  return {
    directory,
    environment: { ...process.env, PATH: [directory, process.env.PATH].join(delimiter) },
    add: async (name, ...answers) => {
      const cases = answers.map(({ output = '', exitCode = 0 }, index) => {
        const pattern = index === answers.length - 1 ? '*' : index + 1;
        return `${pattern}) printf '%s\\n' '${output}'; exit ${exitCode};;`;
      });
      const lines = [
        '#!/bin/sh',
        `printf '%s\\037' "$@" >> "$0.calls"; echo >> "$0.calls"`,
        `case $(($(wc -l < "$0.calls"))) in ${cases.join(' ')} esac`,
      ];
      await writeFile(join(directory, name), lines.join('\n'), { mode: 0o755 });
    },
    calls: async name => {
      const text = await readFile(join(directory, `${name}.calls`), 'utf8').catch(() => '');
      return text
        .split('\n')
        .slice(0, -1)
        .map(line => line.split('\x1f').slice(0, -1));
    },
    dispose: () => rm(directory, { recursive: true, force: true }),
  };
}
