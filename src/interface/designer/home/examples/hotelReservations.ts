/*
 * Describes hotels with their customers, bookings, rates and monthly summaries in one table with
 * one secondary index. `buildExample` fills the key templates, and the queries name the resulting
 * keys, so ids, months and cities must be the same in both places.
 */
import type { ExampleSource } from './buildExample';

/**
 * A booking is stored under its customer and found through GSI1 under its hotel. `HOTEL#h-1`
 * therefore leads to different items: the hotel, a rate and a summary in the table, but the
 * booking on GSI1. The summary of a month is asked for by its full sort key, while the other
 * patterns use a prefix. Customer and arrival make up the key of a booking, so one customer can
 * have one booking for each day of arrival.
 */
export const hotelReservations: ExampleSource = {
  name: 'HotelReservations',
  dateLastModified: '2025-03-11T09:20:00.000Z',
  indexes: { primary: ['PK', 'SK'], GSI1: ['GSI1PK', 'GSI1SK'] },
  entities: {
    customer: {
      keys: {
        PK: 'CUSTOMER#${customerId}',
        SK: 'CUSTOMER#${customerId}',
        GSI1PK: 'EMAIL#${email}',
        GSI1SK: 'CUSTOMER#${customerId}',
      },
      items: [{ customerId: 'c-8', email: 'c-8@example.com', nights: 12 }],
    },
    booking: {
      keys: {
        PK: 'CUSTOMER#${customerId}',
        SK: 'BOOKING#${arrival}',
        GSI1PK: 'HOTEL#${hotelId}',
        GSI1SK: 'BOOKING#${arrival}',
      },
      items: [{ customerId: 'c-8', hotelId: 'h-1', arrival: '2025-08-02', nights: 3, isPaid: true }],
    },
    hotel: {
      keys: { PK: 'HOTEL#${hotelId}', SK: 'HOTEL#${hotelId}', GSI1PK: 'CITY#${city}', GSI1SK: 'HOTEL#${hotelId}' },
      items: [{ hotelId: 'h-1', city: 'Eastport', rooms: 64 }],
    },
    rate: {
      keys: { PK: 'HOTEL#${hotelId}', SK: 'RATE#${season}', GSI1PK: 'SEASON#${season}', GSI1SK: 'HOTEL#${hotelId}' },
      items: [{ hotelId: 'h-1', season: 'summer', pricePerNight: 118.5 }],
    },
    summary: {
      keys: { PK: 'HOTEL#${hotelId}', SK: 'SUMMARY#${month}', GSI1PK: 'MONTH#${month}', GSI1SK: 'HOTEL#${hotelId}' },
      items: [{ hotelId: 'h-1', month: '2025-07', bookings: 214, occupancy: { weekdays: 0.71, weekends: 0.96 } }],
    },
  },
  queries: {
    'Bookings of a customer': { hash: 'CUSTOMER#c-8', sort: 'BOOKING#', isPrefix: true },
    'Paid bookings of a customer': {
      hash: 'CUSTOMER#c-8',
      sort: 'BOOKING#',
      isPrefix: true,
      filters: { isPaid: 'true' },
    },
    'Rates of a hotel': { hash: 'HOTEL#h-1', sort: 'RATE#', isPrefix: true },
    'Summary of a month': { hash: 'HOTEL#h-1', sort: 'SUMMARY#2025-07' },
    'Bookings in a hotel': { index: 'GSI1', hash: 'HOTEL#h-1', sort: 'BOOKING#', isPrefix: true },
    'Hotels in a city': { index: 'GSI1', hash: 'CITY#Eastport', sort: 'HOTEL#', isPrefix: true },
  },
};
