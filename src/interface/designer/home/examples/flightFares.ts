/*
 * Describes an airline with fares, flights, crew assignments and bookings in one table. The rows
 * of `flights` are used twice, once for a fare and once for a flight, which keeps both in
 * agreement. With eight rows, four assignments and one booking this gives 21 items, a number that
 * the test of the examples checks. `buildExample` fills the key templates from these items.
 */
import type { ExampleSource } from './buildExample';

/** Number, start, destination, departure and price in economy class. */
const flights = [
  ['SV101', 'LIS', 'OSL', '2025-06-01T07:10', 189],
  ['SV102', 'OSL', 'LIS', '2025-06-01T13:40', 205],
  ['SV103', 'LIS', 'VIE', '2025-06-01T09:25', 142],
  ['SV104', 'VIE', 'LIS', '2025-06-01T15:05', 151],
  ['SV201', 'LIS', 'OSL', '2025-06-02T07:10', 175],
  ['SV202', 'OSL', 'LIS', '2025-06-02T13:40', 199],
  ['SV203', 'VIE', 'OSL', '2025-06-02T10:00', 118],
  ['SV204', 'OSL', 'VIE', '2025-06-02T16:30', 124],
] as const;

/**
 * Flight number, employee and duty. The flight numbers have to occur in `flights`. Employee `e-11`
 * is on two flights, so the query for an employee's flights finds more than one.
 */
const crew = [
  ['SV101', 'e-11', 'pilot'],
  ['SV101', 'e-12', 'purser'],
  ['SV103', 'e-13', 'pilot'],
  ['SV203', 'e-11', 'pilot'],
] as const;

/**
 * The partition `FLIGHT#SV101` gathers five items: a fare, the flight, two crew members and a
 * booking. On GSI1 a route holds both fares and flights, told apart by the prefix of the sort key.
 * The departure comes first in the sort key of a fare, so `FARE#2025-06-01` selects a single day:
 * it finds `SV101` and leaves out `SV201`, which flies the same route a day later. GSI2 serves
 * airports and employees, and `AIRPORT#LIS` lists three departures in order of time.
 */
export const flightFares: ExampleSource = {
  name: 'Reservations',
  dateLastModified: '2025-03-11T09:20:00.000Z',
  indexes: { primary: ['PK', 'SK'], GSI1: ['GSI1PK', 'GSI1SK'], GSI2: ['GSI2PK', 'GSI2SK'] },
  entities: {
    fare: {
      keys: {
        PK: 'FLIGHT#${flightNumber}',
        SK: 'FARE#${fareClass}',
        GSI1PK: 'ROUTE#${origin}#${destination}',
        GSI1SK: 'FARE#${departure}#${fareClass}',
      },
      items: flights.map(([flightNumber, origin, destination, departure, price]) => ({
        flightNumber,
        fareClass: 'economy',
        origin,
        destination,
        departure,
        price,
      })),
    },
    flight: {
      keys: {
        PK: 'FLIGHT#${flightNumber}',
        SK: 'FLIGHT#${departure}',
        GSI1PK: 'ROUTE#${origin}#${destination}',
        GSI1SK: 'FLIGHT#${departure}',
        GSI2PK: 'AIRPORT#${origin}',
        GSI2SK: 'DEPARTURE#${departure}',
      },
      items: flights.map(([flightNumber, origin, destination, departure]) => ({
        flightNumber,
        origin,
        destination,
        departure,
        seats: 180,
        isBoarding: false,
      })),
    },
    assignment: {
      keys: {
        PK: 'FLIGHT#${flightNumber}',
        SK: 'CREW#${employeeId}',
        GSI2PK: 'EMPLOYEE#${employeeId}',
        GSI2SK: 'FLIGHT#${flightNumber}',
      },
      items: crew.map(([flightNumber, employeeId, duty]) => ({ flightNumber, employeeId, duty })),
    },
    booking: {
      keys: {
        PK: 'FLIGHT#${flightNumber}',
        SK: 'BOOKING#${bookingId}',
        GSI1PK: 'PASSENGER#${passengerId}',
        GSI1SK: 'BOOKING#${bookingId}',
      },
      items: [{ flightNumber: 'SV101', bookingId: 'b-9001', passengerId: 'p-55', fareClass: 'economy', seat: '14C' }],
    },
  },
  queries: {
    'Flight with everything about it': { hash: 'FLIGHT#SV101' },
    'Fares of a flight': { hash: 'FLIGHT#SV101', sort: 'FARE#', isPrefix: true },
    'Crew of a flight': { hash: 'FLIGHT#SV101', sort: 'CREW#', isPrefix: true },
    'Pilots of a flight': { hash: 'FLIGHT#SV101', sort: 'CREW#', isPrefix: true, filters: { duty: 'pilot' } },
    'Bookings of a flight': { hash: 'FLIGHT#SV101', sort: 'BOOKING#', isPrefix: true },
    'Flights of a route': { index: 'GSI1', hash: 'ROUTE#LIS#OSL', sort: 'FLIGHT#', isPrefix: true },
    'Fares of a route on a day': { index: 'GSI1', hash: 'ROUTE#LIS#OSL', sort: 'FARE#2025-06-01', isPrefix: true },
    'Bookings of a passenger': { index: 'GSI1', hash: 'PASSENGER#p-55', sort: 'BOOKING#', isPrefix: true },
    'Departures of an airport': { index: 'GSI2', hash: 'AIRPORT#LIS', sort: 'DEPARTURE#', isPrefix: true },
    'Flights of an employee': { index: 'GSI2', hash: 'EMPLOYEE#e-11', sort: 'FLIGHT#', isPrefix: true },
  },
};
