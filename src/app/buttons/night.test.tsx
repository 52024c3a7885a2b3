/*
 * Tests the page of an event on the night itself: what is playing, moments, Touch Downs, reports,
 * tickets and price tiers. The events are given dates around today or far in the future, because
 * buttons and texts depend on whether an event is running. Guests, hosts and changed rules are set
 * up in the backend, partly while the page is open. Checks that something is absent come after a
 * visible text, since an empty page would pass them as well.
 */
import { runningEventTimes } from '../../core/time/testing';
import { addDays, localDay } from '../../core/time/time';
import { renderApp } from './renderApp';
import { expectHidden, expectVisible, isVisible, tapThrough, write } from './userActions';

const app = renderApp();

test('sets and clears what is playing', async () => {
  const [me, fan] = await app.people('lebo', 'fan');
  const event_id = await app.backend.insert('events', {
    author_id: me.id,
    title: 'Kwela night',
    ...runningEventTimes(),
  });
  await app.backend.insert('event_followers', { event_id, user_id: fan.id });
  // The song belongs to an artist of the lineup, so choosing it from the setlist fills in both
  // names.
  const lineup_id = await app.backend.insert('event_lineup', { event_id, name: 'Oskido', role: 'DJ' });
  await app.backend.insert('event_setlists', {
    event_id,
    lineup_id,
    song_title: 'Nkalakatha',
    track_number: 1,
  });
  // Joins artist and song as "Oskido: Nkalakatha". The subquery allows one active row at most, and
  // it gives null when nothing is playing.
  const storedState = app.row(
    `select (select concat_ws(': ', artist_name, song_title) from event_now_playing where is_active) as playing,
      (select count(*)::int from notifications where type = 'now_playing') as told`,
  );
  await app.backend.insert('event_rsvps', { event_id, user_id: fan.id, status: 'going' });
  await app.backend.insert('event_checkins', { event_id, user_id: fan.id });
  await app.open(me, `/event/${event_id}`);
  // A check-in at the door counts as attendance, even without a Touch Down.
  await expectVisible('1 came');
  await expectVisible('The real deal');
  // The fan both follows the event and is going, but gets one notification, so `told` is 1.
  // Clearing what is playing sends no second one, and that step names no text to expect.
  await app.pressEach(storedState, [
    ['Live now: Kwela night', {}, 'BUILDING'],
    ['Open profile of fan', {}],
    ['Close', {}],
    ['Set Now Playing', {}, '1. Nkalakatha'],
    [
      '1. Nkalakatha',
      { playing: 'Oskido: Nkalakatha', told: 1 },
      'NOW PLAYING',
      'Could not set who is playing. Try again.',
    ],
    ['Now playing: Nkalakatha by Oskido', {}, 'Enter manually'],
    ['Clear what is playing', { playing: null }, undefined, 'Could not clear what is playing. Try again.'],
  ]);
});

test("reacts to a moment and deletes the user's own", async () => {
  const [host, me, fan] = await app.people('host', 'thandi', 'kagiso');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Roof party',
    ...runningEventTimes(),
  });
  // Both guests get a moment, one to react to and one to delete. Each file path comes from the
  // person who owns the moment.
  for (const { id, file } of [me, fan])
    await app.backend.insert('event_moments', { event_id, user_id: id, media_url: file('a.jpg') });
  // Views are summed over both moments, which shows whether looking at one's own adds to them.
  const storedState = app.row(
    `select (select count(*)::int from event_moments where event_id = $1) as moments,
      (select sum(view_count)::int from event_moments where event_id = $1) as views,
      (select string_agg(emoji, '') from event_moment_reactions) as signs`,
    event_id,
  );
  await app.open(me, `/event/${event_id}`);
  // Closing the moment of kagiso brings the sum to 1. Opening the user's own leaves it there and
  // shows "0 views". After the deletion one moment remains.
  await app.pressEach(storedState, [
    ['Moment by kagiso', {}, '😊 React'],
    ['React', {}],
    ['Fire', { signs: '🔥' }],
    ['Close', { views: 1 }],
    ['Your Moment', {}, '0 views'],
    ['More > Delete > Delete', { moments: 1 }],
  ]);
});

test('shows other guests after a Touch Down, which can be undone', async () => {
  // Other events of today would have the same buttons.
  await app.backend.sql('delete from events');
  const [me, host, friend, stranger] = await app.people('new_in_town', 'yard_host', 'refilwe', 'passer_by');
  // Starting at midnight and ending tomorrow, the event is running at whatever time of day the
  // test is run.
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Yard party',
    event_date: localDay(),
    event_time: '00:00',
    end_date: addDays(localDay(), 1),
  });
  for (const { id: user_id } of [friend, stranger])
    await app.backend.insert('live_checkins', { event_id, user_id });
  // Two people are friends here if they follow each other, so both directions are stored. The
  // stranger follows nobody.
  for (const [follower, followed] of [
    [me, friend],
    [friend, me],
  ])
    await app.backend.insert('follows', { follower_id: follower.id, following_id: followed.id });
  // `min` only serves to read the mode next to a count. With no check-in the count is 0 and the
  // mode is null.
  const storedState = app.row(
    `select count(*)::int as here, min(identity_mode) as mode from live_checkins where user_id = $1`,
    me.id,
  );
  await app.open(me);
  await tapThrough('2 people here now');
  await expectVisible("View refilwe's profile");
  // The number of people includes the stranger, but before an own Touch Down only the friend is
  // named, and nobody can be starred.
  expect([isVisible("View passer_by's profile"), isVisible('Star refilwe')]).toEqual([false, false]);
  // The first check-in asks who may see it and stores nothing until Public is chosen. The later
  // one goes through with a single tap and the same mode. Keep it changes nothing, while Take it
  // back removes the row.
  await app.pressEach(storedState, [
    ['CHECK IN', {}, 'People at this event and your friends see that you are here'],
    ['Public', { here: 1, mode: 'public' }, "View passer_by's profile"],
    ['CHECKED IN > Keep it', {}, 'Star refilwe'],
    ['CHECKED IN > Take it back', { here: 0, mode: null }, 'Touch Down taken back'],
    ['CHECK IN', { here: 1, mode: 'public' }],
    ['CHECKED IN > Take it back', { here: 0, mode: null }],
  ]);
  // At an event with coordinates, a device without a location could be anywhere.
  await app.backend.sql('update events set lat = -26.2, lon = 28 where id = $1', [event_id]);
  // The missing confirmation also keeps the other guests hidden, as they were before the first
  // Touch Down.
  await tapThrough('CHECK IN');
  await expectVisible("Your location didn't confirm this Touch Down");
  await expectHidden("View passer_by's profile");
});

test('offers no reminder during an event and undoes a Touch Down', async () => {
  const [me, host] = await app.people('early_bird', 'roof_host');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Roof party',
    event_date: localDay(),
    event_time: '00:00',
    end_date: addDays(localDay(), 1),
  });
  await app.backend.insert('event_rsvps', { event_id, user_id: me.id, status: 'going' });
  const storedState = app.row('select count(*)::int as here from live_checkins where user_id = $1', me.id);
  // A user who isn't discoverable is seen by friends only, so the question before the Touch Down
  // leaves out the other people at the event.
  await app.backend.sql('update profiles set is_discoverable = false where id = $1', [me.id]);
  await app.open(me, `/event/${event_id}`);
  await expectVisible('Show Ticket');
  await expectVisible('Add to Calendar');
  // The ticket and calendar buttons are already visible here, so the reminder is missing because
  // the event has begun and not because the page is still loading.
  expect(isVisible('Remind Me')).toBe(false);
  await app.pressEach(storedState, [
    ['Touch Down', {}, 'Your friends see that you are here'],
    ['Public', { here: 1 }, 'People you keep touching down with'],
    ['Back', {}],
    ['Touched Down > Take it back', { here: 0 }, 'Touch Down taken back'],
  ]);
});

test('reports lifts, polls and songs', async () => {
  const [me, host] = await app.people('thoko', 'bully');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Rude night',
    event_date: localDay(),
    event_time: '23:30',
  });
  const playlist_id = await app.backend.insert('event_playlists', { event_id });
  const at = { event_id, driver_id: host.id, seats_available: 2, departure_area: 'CBD' };
  // The rows are created one after another, and their ids are kept to compare them with the
  // targets of the reports.
  const reported = [
    await app.backend.insert('event_carpools', at),
    await app.backend.insert('event_polls', {
      event_id,
      created_by: host.id,
      question: 'Rude?',
      options: '["a", "b"]',
    }),
    await app.backend.insert('event_playlist_tracks', {
      playlist_id,
      track_id: 'a',
      title: 'Rude song',
      added_by: host.id,
    }),
  ];
  // `kinds` lists the reports in the order they were made. `right` counts those that point at one
  // of the three ids, so a report of the wrong row would leave it behind.
  const storedState = app.row(
    `select string_agg(target_type, ' ' order by created_at) as kinds, count(*) filter (where target_id = any ($1))::int as right
     from reports`,
    reported,
  );
  const reportSteps = 'Hate speech > Submit Report';
  await app.open(me, `/event/${event_id}`);
  // Done closes the report before the next section is opened. Both columns grow by one with each
  // report, up to "lift poll song" and 3.
  await app.pressEach(storedState, [
    [`Report lift of bully > ${reportSteps}`, { kinds: 'lift', right: 1 }],
    ['Done > Polls', {}],
    [`Report poll Rude? > ${reportSteps}`, { kinds: 'lift poll', right: 2 }],
    ['Done > Playlist', {}],
    [`Report Rude song > ${reportSteps}`, { kinds: 'lift poll song', right: 3 }],
  ]);
});

test('offers a calendar entry only for events with a date', async () => {
  const [me, host] = await app.people('neo', 'later');
  const event_id = await app.backend.insert('events', { author_id: host.id, title: 'Some day' });
  await app.open(me, `/event/${event_id}`);
  // Touch Down shows that the page has loaded, which gives the missing calendar button its
  // meaning.
  await expectVisible('Touch Down');
  expect(isVisible('Add to Calendar')).toBe(false);
  // The host adds a date while the page is open, and the button must appear without opening it
  // again.
  await host.client.from('events').update({ event_date: '2099-03-07' }).eq('id', event_id).throwOnError();
  await expectVisible('Add to Calendar');
});

test('hides the price of a sold-out tier', async () => {
  const [me, host, early] = await app.people('zola', 'seller', 'early');
  // The cheaper tier has one place and the other has no limit, so a single guest is enough to sell
  // out the lowest price.
  const tiers = [
    { id: 'early', name: 'Early Bird', price: 80, capacity: 1 },
    { id: 'general', name: 'General', price: 150 },
  ];
  const event = { author_id: host.id, title: 'Late Show', event_date: '2099-03-07' };
  const event_id = await app.backend.insert('events', { ...event, rsvp_tiers: JSON.stringify(tiers) });
  await app.open(me, `/event/${event_id}`);
  await expectVisible('From R 80');
  // The other guest takes the place with their own client. The open page must then stop offering R
  // 80, which can no longer be had.
  await early.client
    .from('event_rsvps')
    .insert({ event_id, user_id: early.id, status: 'going', tier_id: 'early' })
    .throwOnError();
  await expectHidden('From R 80');
});

test('explains on the ticket why a raised age limit excludes its holder', async () => {
  const [me, host] = await app.people('palesa', 'limiting');
  const night = { author_id: host.id, title: 'Cellar Jazz', event_date: localDay(), event_time: '23:59' };
  const event_id = await app.backend.insert('events', night);
  // The ticket has to exist before the age limit is set, because the test is about a holder who is
  // excluded afterwards.
  await app.backend.insert('event_rsvps', { event_id, user_id: me.id, status: 'going' });
  await app.backend.sql('update profiles set birth_date = null where id = $1', [me.id]);
  const p_payload = { age_restriction: 18 };
  await host.client.rpc('update_event', { p_event_id: event_id, p_payload }).throwOnError();
  // Hiding the event must not take the ticket and its explanation away from the holder.
  await app.backend.sql('update events set auto_hidden = true where id = $1', [event_id]);
  await app.open(me);
  await tapThrough('Rera Vode > My Tickets');
  await expectVisible('This Yolv is 18+. Add your birthday on your profile first.');
  await expectVisible('Load your ticket again');
  await tapThrough('Check my birthday');
  // The parts form 3 February 1996, an age above 18, so the ticket becomes valid once the birthday
  // is saved.
  for (const [part, text] of Object.entries({ Day: '03', Month: '02', Year: '1996' }))
    await write(part, text);
  await tapThrough('Save');
  await expectVisible('Confirmed');
  await expectHidden('Load your ticket again');
});

test('shows the age limit instead of "sold out"', async () => {
  const [me, host, early] = await app.people('lesedi', 'cellar', 'first');
  const night = {
    author_id: host.id,
    title: 'Cellar Jazz',
    event_date: '2099-03-07',
    age_restriction: 18,
    capacity: 1,
  };
  const event_id = await app.backend.insert('events', night);
  // The only place is taken, so being too young and being sold out both apply to the user.
  await app.backend.insert('event_rsvps', { event_id, user_id: early.id, status: 'going' });
  // Subtracting a number from a date counts days in Postgres. 6000 days are a little over 16
  // years, and 18 years would need about 6574.
  await app.backend.sql('update profiles set birth_date = app.today() - 6000 where id = $1', [me.id]);
  await app.open(me, `/event/${event_id}`);
  await tapThrough('Other answers > Locked In');
  await expectVisible('This Yolv is 18+. Add your birthday on your profile if this is a mistake.');
  // Answering Maybe would not help somebody who is too young, so this advice must not appear
  // beside the age limit.
  expect(isVisible('This Yolv is sold out. You can still answer Maybe.')).toBe(false);
});
