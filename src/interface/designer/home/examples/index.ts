/*
 * Gathers the example models in one list. Two of them are finished model files already, and the
 * other five are descriptions that `buildExample` expands. That happens once, when this module
 * loads, so whoever uses the list shares the same model objects.
 */
import { acl } from './acl';
import { banking } from './banking';
import { buildExample } from './buildExample';
import { creditCardOffers } from './creditCardOffers';
import { discussionForum } from './discussionForum';
import { flightFares } from './flightFares';
import { hospital } from './hospital';
import { hotelReservations } from './hotelReservations';

export interface ExampleModel {
  /**
   * Differs from the name inside the model: `FlightFares.json` holds a model called
   * `Reservations`. The test finds its examples by this text.
   */
  readonly name: string;
  readonly description: string;
  /** A model file. */
  readonly model: object;
}

/**
 * A new example also needs a row with its counts in the test, which does not go through this list
 * by itself.
 */
export const EXAMPLE_MODELS: readonly ExampleModel[] = [
  {
    name: 'Credit Card Offers',
    description: 'model for credit card account offers that are part of a Credit Card Offers Application.',
    model: creditCardOffers,
  },
  {
    name: 'Discussion Forum',
    description: 'Forums with their threads and replies',
    model: discussionForum,
  },
  { name: 'ACL.json', description: 'A simple Access Control List model', model: buildExample(acl) },
  { name: 'Banking.json', description: 'Accounts, Transactions, Customers & Purchases', model: buildExample(banking) },
  {
    name: 'FlightFares.json',
    description: 'Simple Airport Scheduling system - Flights, Fares, Bookings',
    model: buildExample(flightFares),
  },
  {
    name: 'Hospital.json',
    description: 'Doctors, Rooms, Activities, Patients, Activities & more',
    model: buildExample(hospital),
  },
  {
    name: 'HotelReservations.json',
    description: 'Bookings, Rates, Customers and so on',
    model: buildExample(hotelReservations),
  },
];
