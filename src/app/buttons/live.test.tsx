import { localDay } from '../../core/time/time';
import { drawnApp } from './drawnApp';
import { missing, press, see, write } from './hand';

const app = drawnApp();

test('a lift is offered, asked for and shared', async () => {
  const [driver, rider] = await app.people('naledi', 'kagiso');
  await app.backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [rider.id]);
  const event = await app.backend.insert('events', {
    author_id: driver.id,
    title: 'Kwela night',
    event_date: localDay(),
    event_time: '23:30',
  });
  const stored = app.row(
    `select (select string_agg(departure_area || ' ' || seats_available, ', ') from event_carpools) as lifts,
      (select string_agg(status, ', ') from event_carpool_requests) as seats`,
  );

  await app.open(driver, `/event/${event}`);
  await press('Carpool Board');
  await write('SEATS AVAILABLE', '11');
  await app.pressEach(stored, [['Post Offer', {}, 'Add your departure area']]);
  await write('DEPARTURE AREA *', ' Melville ');
  await app.pressEach(stored, [['Post Offer', {}, 'Seats must be 1–10']]);
  await write('SEATS AVAILABLE', '1');
  await app.pressEach(stored, [
    ['Post Offer', { lifts: 'Melville 1' }, 'Lift offer posted!', 'Could not post offer. Try again.'],
  ]);

  await app.open(rider, `/event/${event}`);
  await app.pressEach(stored, [
    [
      'Request Seat from naledi',
      { seats: 'pending' },
      'Seat requested from @naledi!',
      'Could not request seat. Try again.',
    ],
  ]);
  await see('Pending');

  await app.open(driver, `/event/${event}`);
  await press('Manage');
  await see('Rider Requests');
  await missing('@kagiso');
  const [{ alias }] = await app.backend.sql(
    `select app.person_card(rider_id, carpool_id, identity_mode) ->> 'username' as alias from event_carpool_requests`,
  );
  await app.pressEach(stored, [
    [`Accept ${alias}`, { seats: 'accepted' }, 'Rider accepted!', 'Could not update request'],
  ]);
  await see('@kagiso');
});
