/*
 * Makes two related tables: orders, built from the sample customers and products, and the events
 * of those orders. Both draw from one generator while the module loads, first for all orders and
 * then for their events. A change to the draws of an order therefore changes the events too.
 */
import { CUSTOMERS } from './customers';
import { PRODUCTS } from './products';
import { SampleRandom } from './SampleRandom';
import { defineTable, type SampleItem, type SampleTable } from './SampleTable';

/**
 * Repeats act as weights: three of eight entries make 'delivered' three times as likely as each
 * other status.
 */
const STATUSES = ['delivered', 'delivered', 'delivered', 'shipped', 'paid', 'pending', 'returned', 'cancelled'];
const CARRIERS = ['Northwind Freight', 'Bluebird Parcel', 'City Couriers'];
const NOTES = [
  'Please leave with the neighbour.',
  'Ring twice.',
  'Gift wrap, no invoice inside.',
  'Call before delivery.',
];
const LABELS = ['first-order', 'gift', 'express', 'fragile', 'wholesale'];
const EVENT_TYPES = [
  'created',
  'payment.authorised',
  'payment.captured',
  'packed',
  'handed-over',
  'in-transit',
  'delivered',
];
/**
 * A cap on the events kept. 1200 orders with four to seven events each give 4800 to 8400, and the
 * cut may fall within an order or leave later ones without events.
 */
const EVENT_COUNT = 5000;

const random = new SampleRandom(37);

const ORDERS = Array.from({ length: 1200 }, (_, index) => {
  const customer = random.pick(CUSTOMERS);
  const lines = random.some(PRODUCTS, random.integer(1, 5)).map(({ sku, name, price }) => ({
    sku,
    name,
    price,
    quantity: random.integer(1, 4),
  }));
  const status = random.pick(STATUSES);
  // Adds whole cents, as sums of fractions would pick up rounding errors. Two at 28.9 and one at
  // 5.9 give 5780 + 590 = 6370, stored as 63.7.
  const cents = lines.reduce((sum, { price, quantity }) => sum + Math.round(price * 100) * quantity, 0);
  return {
    customerId: customer.customerId,
    createdAt: random.time('2025-12-01', '2026-12-20').toISOString(),
    orderId: `O-${50_001 + index}`,
    status,
    total: cents / 100,
    currency: 'EUR',
    isGift: random.chance(12),
    lines,
    ...(random.chance(30) && { labels: new Set(random.some(LABELS, random.integer(1, 3))) }),
    ...(random.chance(20) && { note: random.pick(NOTES) }),
    ...(['delivered', 'shipped'].includes(status) && {
      shipment: {
        carrier: random.pick(CARRIERS),
        parcels: random.integer(1, 3),
        weightKg: random.integer(3, 190) / 10,
      },
    }),
    ...(status === 'delivered' && random.chance(60) && { signature: random.bytes(16) }),
  };
});

export const ordersTable: SampleTable = {
  definition: defineTable(
    'orders',
    { customerId: 'S', createdAt: 'S' },
    { 'by-status': { status: 'S', createdAt: 'S' }, 'by-order-id': { orderId: 'S' } },
  ),
  items: ORDERS,
};

export const orderEventsTable: SampleTable = {
  definition: defineTable('order-events', { orderId: 'S', sequence: 'N' }),
  items: ORDERS.flatMap(eventsOf).slice(0, EVENT_COUNT),
};

/**
 * Runs while the module loads, so `random` and EVENT_TYPES must be set before orderEventsTable is.
 */
function eventsOf({ orderId, createdAt, total }: (typeof ORDERS)[number]): SampleItem[] {
  let time = Date.parse(createdAt);
  // At least the first four types occur, always in their listed order. The position gives the sort
  // key, from 1 up, which keeps the keys within an order distinct.
  return EVENT_TYPES.slice(0, random.integer(4, EVENT_TYPES.length)).map((type, position) => {
    // Adds up from event to event, by at least 20 seconds, so times rise with the sequence.
    time += random.integer(20, 40_000) * 1000;
    return {
      orderId,
      sequence: position + 1,
      type,
      occurredAt: new Date(time).toISOString(),
      durationMs: random.integer(4, 900),
      ...(type.startsWith('payment') && { payment: { amount: total, attempts: random.integer(1, 3) } }),
      ...(random.chance(10) && { isRetry: true }),
    };
  });
}
