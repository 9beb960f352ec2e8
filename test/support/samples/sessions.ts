/*
 * Makes a sample table of 320 sessions, built once when the module loads. The values are drawn in
 * sequence from a single SampleRandom, so adding or moving a draw shifts what the later ones
 * receive.
 */
import { CUSTOMERS } from './customers';
import { SampleRandom } from './SampleRandom';
import { defineTable, type SampleTable } from './SampleTable';

/**
 * A pick has five places to land on, and two of them are 'phone'.
 */
const DEVICES = ['phone', 'phone', 'laptop', 'tablet', 'desktop'];
const PAGES = ['/', '/coffee', '/ceramics', '/cart', '/checkout', '/account/orders'];

const random = new SampleRandom(53);

export const sessionsTable: SampleTable = {
  definition: defineTable('sessions', { sessionId: 'S' }),
  timeToLiveAttribute: 'expiresAt',
  items: Array.from({ length: 320 }, () => {
    const startedAt = random.time('2026-12-01', '2026-12-20');
    // DynamoDB reads a time-to-live attribute in seconds since 1970, hence the division by 1000
    // before 30 days are added. Spreading false adds nothing, so a session that misses the 70
    // chance has no customerId key at all.
    return {
      sessionId: Buffer.from(random.bytes(12)).toString('hex'),
      startedAt: startedAt.toISOString(),
      expiresAt: startedAt.getTime() / 1000 + 30 * 86_400,
      device: random.pick(DEVICES),
      address: `203.0.113.${random.integer(1, 254)}`,
      lastPages: random.some(PAGES, random.integer(1, 4)),
      ...(random.chance(70) && { customerId: random.pick(CUSTOMERS).customerId }),
    };
  }),
};
