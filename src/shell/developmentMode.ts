/** Decided by the switch in the environment; without it, by whether this is a built program. */
export function isDevelopmentMode(isBuilt: boolean, environment: NodeJS.ProcessEnv = process.env): boolean {
  const chosen = environment.SORVANTA_DEVELOPMENT;
  return chosen === undefined ? !isBuilt : Number.parseInt(chosen, 10) === 1;
}
