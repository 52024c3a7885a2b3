import { toEventRow } from '../eventRow';
import { EMPTY_FORM, type PostForm, type TourStopForm } from '../postForm';
import {
  completeStopsByDate,
  createTourStop,
  toggleTour,
  toStopForm,
  toTourRow,
  tourStopsText,
} from './tourStops';

const stop = (city: string, date: string | null, given: Partial<TourStopForm> = {}) =>
  createTourStop({ venue: `${city.trim()} Hall`, city, date, ...given });
const form = (changes: Partial<PostForm> = {}): PostForm => ({ ...EMPTY_FORM, title: 'Groove', ...changes });

test('turning a tour on uses the form and keeps existing stops', () => {
  const begun = form({ address: ' Sky Deck ', city: 'Joburg', pickedDate: '2027-02-01', isRecurring: true });
  const on = { ...begun, ...toggleTour(begun, true) };
  expect(on).toMatchObject({
    isRecurring: false,
    tourStops: [
      { venue: 'Sky Deck', city: 'Joburg', date: '2027-02-01' },
      { venue: '', date: null, hour: 20 },
    ],
  });
  const again = { ...on, ...toggleTour(on, false) };
  expect({ ...again, ...toggleTour(again, true) }).toEqual(on);
});

test.each<[string, TourStopForm[]]>([
  ['0/2 min', []],
  ['1/2 min', [stop('Durban', '2027-02-01'), stop('Paarl', null)]],
  ['2 stops · 1 city', [stop('Durban', '2027-02-01'), stop(' durban ', '2027-02-02')]],
  [
    '3 stops · 2 cities',
    [stop('A', '2027-02-01'), stop('B', '2027-02-01'), stop('', '2027-02-01', { venue: 'X' })],
  ],
])('summarizes the stops as "%s"', (text, stops) => expect(tourStopsText(stops)).toBe(text));

test('creates one event per stop and one tour for all', () => {
  const tour = form({
    tourId: 't1',
    tourName: ' ',
    ticketUrl: 'all.example.com',
    timeSet: true,
    endTimeSet: true,
    endHour: 23,
    endDate: '2027-03-01',
    tourStops: [
      stop('Durban', '2027-02-09', { ticketUrl: 'durban.example.com' }),
      stop('Soweto', '2027-02-02', { timeSet: true, hour: 18 }),
    ],
  });
  const stops = completeStopsByDate(tour.tourStops);
  const rows = stops.map((one) =>
    toEventRow(toStopForm(tour, one), { id: one.id, authorId: 'u1', media: [], position: null }),
  );
  expect(rows).toMatchObject([
    {
      city: 'Soweto',
      event_date: '2027-02-02',
      event_time: '18:00',
      end_time: '23:00',
      ticket_url: 'https://all.example.com',
    },
    { city: 'Durban', event_date: '2027-02-09', ticket_url: 'https://durban.example.com' },
  ]);
  expect(rows[1]).toMatchObject({ event_time: null, end_time: null, end_date: null });
  expect(toTourRow(tour, stops, { creatorId: 'u1' })).toMatchObject({
    name: 'Groove',
    stop_count: 2,
    city_count: 2,
    starts_on: '2027-02-02',
    ends_on: '2027-02-09',
  });
});
