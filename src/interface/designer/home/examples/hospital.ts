/*
 * Describes a hospital with eight entities in one table, each with a single item. Four secondary
 * indexes let the same items be reached from another side, such as a treatment by its patient, its
 * doctor or its medicine. Since there is just one item for each entity, the ids `d-1`, `n-7`,
 * `p-300`, `m-12` and `r-21` must agree between items and queries, or an access pattern finds
 * nothing.
 */
import type { ExampleSource } from './buildExample';

/**
 * The number in a key name tells its index: `PK1` and `SK1` belong to GSI1, and so on. An entity
 * sets the pairs of those indexes it should appear in, so a patient has a place in GSI2 but not in
 * GSI3. The same partition text can mean different things in different indexes: `WARD#cardiology`
 * holds the doctor and the nurse on GSI1, but the room on GSI4. In the table itself,
 * `PATIENT#p-300` gathers the patient, a treatment, an admission and an activity. Dates in the
 * sort keys put such events in order of time.
 */
export const hospital: ExampleSource = {
  name: 'Hospital',
  dateLastModified: '2025-03-11T09:20:00.000Z',
  indexes: {
    primary: ['PK', 'SK'],
    GSI1: ['PK1', 'SK1'],
    GSI2: ['PK2', 'SK2'],
    GSI3: ['PK3', 'SK3'],
    GSI4: ['PK4', 'SK4'],
  },
  entities: {
    doctor: {
      keys: { PK: 'DOCTOR#${doctorId}', SK: 'DOCTOR#${doctorId}', PK1: 'WARD#${ward}', SK1: 'DOCTOR#${doctorId}' },
      items: [{ doctorId: 'd-1', ward: 'cardiology', speciality: 'Heart surgery', isOnDuty: true }],
    },
    nurse: {
      keys: { PK: 'NURSE#${nurseId}', SK: 'NURSE#${nurseId}', PK1: 'WARD#${ward}', SK1: 'NURSE#${nurseId}' },
      items: [{ nurseId: 'n-7', ward: 'cardiology', shift: 'night' }],
    },
    patient: {
      keys: {
        PK: 'PATIENT#${patientId}',
        SK: 'PATIENT#${patientId}',
        PK2: 'DOCTOR#${doctorId}',
        SK2: 'PATIENT#${patientId}',
      },
      items: [
        { patientId: 'p-300', doctorId: 'd-1', bornIn: 1971, contact: { phone: '555-0100', relation: 'friend' } },
      ],
    },
    treatment: {
      keys: {
        PK: 'PATIENT#${patientId}',
        SK: 'TREATMENT#${startedOn}',
        PK2: 'DOCTOR#${doctorId}',
        SK2: 'TREATMENT#${startedOn}',
        PK3: 'MEDICINE#${medicineId}',
        SK3: 'TREATMENT#${startedOn}',
      },
      items: [{ patientId: 'p-300', doctorId: 'd-1', medicineId: 'm-12', startedOn: '2025-01-14', dosesPerDay: 2 }],
    },
    medicine: {
      keys: { PK: 'MEDICINE#${medicineId}', SK: 'MEDICINE#${medicineId}', PK3: 'STORE#${shelf}', SK3: '${medicineId}' },
      items: [{ medicineId: 'm-12', shelf: 'B4', stock: 340 }],
    },
    admission: {
      keys: {
        PK: 'PATIENT#${patientId}',
        SK: 'ADMISSION#${admittedAt}',
        PK4: 'ROOM#${roomId}',
        SK4: 'ADMISSION#${admittedAt}',
      },
      items: [{ patientId: 'p-300', roomId: 'r-21', admittedAt: '2025-01-13T22:05', reason: 'Chest pain' }],
    },
    activity: {
      keys: {
        PK: 'PATIENT#${patientId}',
        SK: 'ACTIVITY#${doneAt}',
        PK1: 'NURSE#${nurseId}',
        SK1: 'ACTIVITY#${doneAt}',
      },
      items: [{ patientId: 'p-300', nurseId: 'n-7', doneAt: '2025-01-14T02:00', note: 'Blood pressure taken' }],
    },
    room: {
      keys: { PK: 'ROOM#${roomId}', SK: 'ROOM#${roomId}', PK4: 'WARD#${ward}', SK4: 'ROOM#${roomId}' },
      items: [{ roomId: 'r-21', ward: 'cardiology', beds: 2 }],
    },
  },
  queries: {
    'Get doctor': { hash: 'DOCTOR#d-1', sort: 'DOCTOR#d-1' },
    'Everything about a patient': { hash: 'PATIENT#p-300' },
    'Treatments of a patient': { hash: 'PATIENT#p-300', sort: 'TREATMENT#', isPrefix: true },
    'Admissions of a patient': { hash: 'PATIENT#p-300', sort: 'ADMISSION#', isPrefix: true },
    'Doctors of a ward': { index: 'GSI1', hash: 'WARD#cardiology', sort: 'DOCTOR#', isPrefix: true },
    'Nurses of a ward at night': {
      index: 'GSI1',
      hash: 'WARD#cardiology',
      sort: 'NURSE#',
      isPrefix: true,
      filters: { shift: 'night' },
    },
    'Activities of a nurse': { index: 'GSI1', hash: 'NURSE#n-7', sort: 'ACTIVITY#', isPrefix: true },
    'Patients of a doctor': { index: 'GSI2', hash: 'DOCTOR#d-1', sort: 'PATIENT#', isPrefix: true },
    'Treatments by a doctor': { index: 'GSI2', hash: 'DOCTOR#d-1', sort: 'TREATMENT#', isPrefix: true },
    'Treatments with a medicine': { index: 'GSI3', hash: 'MEDICINE#m-12', sort: 'TREATMENT#', isPrefix: true },
    'Admissions to a room': { index: 'GSI4', hash: 'ROOM#r-21', sort: 'ADMISSION#', isPrefix: true },
    'Rooms of a ward': { index: 'GSI4', hash: 'WARD#cardiology', sort: 'ROOM#', isPrefix: true },
  },
};
