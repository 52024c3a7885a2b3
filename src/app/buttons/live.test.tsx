import { screen } from '@testing-library/react-native/pure';
import { dropResponses, waitUntil } from '../../core/backend/testing';
import { formatTimeOfDay, HOUR_MS, localDay } from '../../core/time/time';
import { renderApp } from './renderApp';
import { dismissToast, expectHidden, expectVisible, tapThrough, write } from './userActions';

const app = renderApp();

test('offers, requests and accepts a carpool seat', async () => {
  const [driver, rider, lateRider] = await app.people('naledi', 'kagiso', 'thabo');
  await app.backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [rider.id]);
  const event = await app.backend.insert('events', {
    author_id: driver.id,
    title: 'Kwela night',
    event_date: localDay(),
    event_time: '23:30',
    schedule: '[{"time": "23:30", "title": "Pennywhistles"}]',
  });
  const storedState = app.row(
    `select (select string_agg(departure_area || ' ' || seats_available, ', ') from event_carpools) as lifts,
      (select string_agg(status, ', ' order by created_at) from event_carpool_requests) as seats`,
  );

  await app.open(driver, `/event/${event}`);
  await tapThrough('Carpool Board');
  await write('SEATS AVAILABLE', '11');
  await app.pressEach(storedState, [['Post Offer', {}, 'Add your departure area']]);
  await write('DEPARTURE AREA *', ' Melville ');
  await app.pressEach(storedState, [['Post Offer', {}, 'Seats must be 1–10']]);
  // Leaving the page keeps the draft, cancelling the form doesn't.
  await tapThrough('Close event details');
  await app.open(driver, `/event/${event}`);
  await tapThrough('Carpool Board');
  await waitUntil(() => screen.queryByDisplayValue(' Melville '));
  await tapThrough('Cancel > Carpool Board');
  await write('SEATS AVAILABLE', '1');
  expect(screen.queryByDisplayValue(' Melville ')).toBeNull();
  await write('DEPARTURE AREA *', ' Melville ');
  await app.pressEach(storedState, [
    ['Post Offer', { lifts: 'Melville 1' }, 'Lift offer posted!', 'Could not post offer. Try again.'],
  ]);

  await app.open(rider, `/event/${event}`);
  await app.pressEach(storedState, [
    [
      'Request Seat from naledi',
      { seats: 'pending' },
      'Seat requested from @naledi!',
      'Could not request seat. Try again.',
    ],
  ]);
  await expectVisible('Pending');

  await app.open(driver, `/event/${event}`);
  await tapThrough('Manage, your lift');
  await expectVisible('Rider Requests');
  await expectHidden('@kagiso');
  const [{ alias }] = await app.backend.sql(
    `select app.lift_card(rider_id, app.alias_scope('lift', carpool_id), identity_mode, false) ->> 'username' as alias from event_carpool_requests`,
  );
  await app.pressEach(storedState, [
    [`Accept ${alias}`, { seats: 'accepted' }, 'Rider accepted!', 'Could not update request'],
  ]);
  await expectVisible('@kagiso');
  // Two users requested the last seat at the same time.
  await app.backend.sql(
    `insert into event_carpool_requests (carpool_id, event_id, rider_id) select id, event_id, $1 from event_carpools`,
    [lateRider.id],
  );
  await app.pressEach(storedState, [
    ['Accept thabo', {}, 'All seats are taken'],
    ['Take along', { seats: 'accepted, accepted' }, 'Rider accepted!'],
  ]);

  // Driver and passenger still find each other after the event is cancelled.
  await app.backend.sql(`update events set status = 'cancelled' where id = $1`, [event]);
  await app.open(rider, `/event/${event}`);
  await expectVisible('Carpool Board');
  await expectVisible('Melville');
  await expectHidden('Offer Lift');
  // A cancelled event still shows its schedule, but accepts no polls.
  await expectVisible('Pennywhistles');
  await expectHidden('Create Poll');
});

test('offers and cancels a lift after the end of the event', async () => {
  const [driver, rider] = await app.people('zodwa', 'sandile');
  const end = Date.now() - HOUR_MS / 12;
  const event_id = await app.backend.insert('events', {
    author_id: driver.id,
    title: 'Over at ten',
    event_date: localDay(end - 3 * HOUR_MS),
    event_time: formatTimeOfDay(end - 3 * HOUR_MS),
    end_time: formatTimeOfDay(end),
  });
  const storedState = app.row(
    `select (select count(*)::int from event_carpools where event_id = $1) as lifts,
      (select string_agg(title, ', ') from notifications where recipient_id = $2) as pings`,
    event_id,
    rider.id,
  );
  await app.open(driver, `/event/${event_id}`);
  await tapThrough('Carpool Board');
  await write('DEPARTURE AREA *', 'Observatory');
  await app.pressEach(storedState, [['Post Offer', { lifts: 1 }, 'Lift offer posted!']]);
  await app.backend.sql(
    `insert into event_carpool_requests (carpool_id, event_id, rider_id, status)
     select id, event_id, $2, 'accepted' from event_carpools where event_id = $1`,
    [event_id, rider.id],
  );
  await tapThrough('Manage, your lift');
  await app.pressEach(storedState, [
    [
      'Take this lift off > Take it off',
      { lifts: 0, pings: 'Your lift is off 🚫' },
      'Your lift is off',
      'Your lift is still on.',
    ],
  ]);
  await expectHidden('Observatory');
  await tapThrough('Close event details');
});

test('keeps accepted passengers of a lift whose response was lost', async () => {
  const [driver, rider] = await app.people('lerato', 'sizwe');
  const event_id = await app.backend.insert('events', {
    author_id: driver.id,
    title: 'Marabi night',
    event_date: localDay(),
    event_time: '23:30',
  });
  await app.open(driver, `/event/${event_id}`);
  await tapThrough('Carpool Board');
  await write('DEPARTURE AREA *', 'Melville');
  dropResponses('event_carpools', 3);
  await tapThrough('Post Offer');
  await expectVisible('No answer. Your lift may not be posted yet');
  await dismissToast();
  await expectVisible('Lift offer posted!');
  await dismissToast();
  await app.backend.sql(
    `insert into event_carpool_requests (carpool_id, event_id, rider_id, status)
     select id, event_id, $2, 'accepted' from event_carpools where event_id = $1`,
    [event_id, rider.id],
  );
  await tapThrough('Offer Lift');
  await write('DEPARTURE AREA *', 'Soweto');
  const lifts = app.row(
    `select string_agg(concat(c.departure_area, ' ', r.status), ', ' order by c.departure_area) as all
     from event_carpools c left join event_carpool_requests r on r.carpool_id = c.id where c.event_id = $1`,
    event_id,
  );
  await app.pressEach(lifts, [['Post Offer', { all: 'Melville accepted, Soweto ' }, 'Lift offer posted!']]);
});

test('shows vendor menus and live scores of a contest', async () => {
  const [host] = await app.people('judge');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Hack and snack',
    category: 'hackathon',
    categories: ['hackathon', 'food_market'],
    event_date: localDay(),
  });
  await app.backend.insert('event_vendors', {
    event_id,
    name: 'Two Aunties',
    menu_items: '[{"name": "Kota", "price": 35}]',
  });
  await app.backend.insert('event_vendors', { event_id, name: 'Closed Corner', is_active: false });
  const [ants, bees] = await Promise.all(
    ['Ants', 'Bees'].map((name) => app.backend.insert('event_teams', { event_id, name })),
  );
  const judge = (participant_id: string, category: string, score: number, max_score: number | null) =>
    host.client.from('event_judge_scores').insert({ event_id, participant_id, category, score, max_score });
  await judge(bees, 'Idea', 8, 10);
  await judge(bees, 'Build', 3, 5);

  await app.open(host, `/event/${event_id}`);
  await tapThrough('Two Aunties');
  await expectVisible('Kota');
  await expectVisible('R 35');
  await tapThrough('Close');
  await expectHidden('Closed Corner');

  await expectVisible('1. Bees, 70%, 2 judges');
  await tapThrough('2. Ants, —, not judged');
  await judge(ants, 'Idea', 9, null);
  await expectVisible('1. Ants, 90%, 1 judge');
  await expectVisible('SCORES BY CATEGORY');
});

test('suggests the next event while one is running', async () => {
  const [host] = await app.people('planner');
  const at = (hours: number) => new Date(Date.now() + hours * HOUR_MS);
  const post = (title: string, from: number, to: number, more: object = {}) =>
    app.backend.insert('events', {
      author_id: host.id,
      title,
      city: 'Ballito',
      event_date: localDay(at(from)),
      event_time: formatTimeOfDay(at(from)),
      end_date: localDay(at(to)),
      end_time: formatTimeOfDay(at(to)),
      ...more,
    });
  const first = await post('Sundowner', -1, 1);
  await post('Second stop', 1.5, 4);
  await post('Far too late', 8, 10);
  await post('Elsewhere', 1.5, 4, { city: 'Durban' });
  await post('Called off', 1.5, 4, { status: 'cancelled' });

  await app.open(host, `/event/${first}`);
  await expectVisible('Continue the night');
  for (const title of ['Far too late', 'Elsewhere', 'Called off']) await expectHidden(title);
  await tapThrough('Second stop');
  await expectHidden('Sundowner');
});
