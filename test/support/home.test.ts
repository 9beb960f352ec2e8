/*
 * Checks on the real file system that a test home holds just the files it was given, hides the AWS
 * variables of the user and disappears when disposed.
 */
import { readFile, stat } from 'node:fs/promises';
import { expect, test, vi } from 'vitest';
import { createHome } from './home';

test('a program in a test home finds the files of the test and no AWS settings of the user', async () => {
  // Stubbed before the home is made, because createHome copies the environment at that moment.
  vi.stubEnv('AWS_PROFILE', 'production');
  const home = await createHome({ credentials: '[dev]\n', files: { '.aws/sso/cache/a.json': '{}' } });
  expect(home.environment).toMatchObject({ HOME: home.directory, PATH: process.env.PATH });
  expect(home.environment).not.toHaveProperty('AWS_PROFILE');
  expect(await readFile(home.path('.aws', 'credentials'), 'utf8')).toBe('[dev]\n');
  await expect(stat(home.path('.aws', 'config'))).rejects.toThrow('ENOENT');
  await home.dispose();
  await expect(stat(home.directory)).rejects.toThrow('ENOENT');
  vi.unstubAllEnvs();
});
