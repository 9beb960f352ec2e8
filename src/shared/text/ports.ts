/** Whether a program may listen there without special rights. */
export function isUserPort(port: unknown): port is number {
  return Number.isInteger(port) && Number(port) >= 1024 && Number(port) <= 65_535;
}
