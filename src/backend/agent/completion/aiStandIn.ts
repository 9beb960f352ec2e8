/**
 * For tests: a program that is started with an address of this machine in SORVANTA_AI_STAND_IN sends there what is meant
 * for the services that write code.
 */
export function toAiStandIn(address: string): URL {
  const standIn = process.env.SORVANTA_AI_STAND_IN;
  if (!standIn) return new URL(address);
  const { hostname, port } = new URL(standIn);
  if (hostname !== '127.0.0.1') throw new Error('Only a server at 127.0.0.1 can stand in for an AI service.');
  return new URL(`http://${hostname}:${port}${new URL(address).pathname}`);
}
