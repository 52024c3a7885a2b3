/*
 * Checks the organiser's side of an event: handing out roles, inviting relatives, the line-up, the
 * recap and undoing a check-in. The tests insert rows straight through the backend, open the event
 * page as one of the people they created and press buttons by their labels. Results are read from
 * the screen and, where a test builds a storedState query, from the database as well. They share
 * one app, and each test creates its own people and event before it opens a page.
 */
import { addDays, localDay } from '../../core/time/time';
import { renderApp } from './renderApp';
import { expectHidden, expectVisible, tapThrough } from './userActions';

const app = renderApp();

test('manages the team and invites people with the same surname', async () => {
  const [me, kagiso, maybeGuest, ...kin] = await app.people(
    'lebo',
    'kagiso',
    'unsure',
    'one.khumalo',
    'two.khumalo',
    'three.khumalo',
  );
  // Four people carry the surname, but the one who invites is among them, so the option must count
  // 3 and three invitations must be stored.
  await app.backend.sql(`update profiles set surname = 'Khumalo' where id = any ($1)`, [
    [me, ...kin].map(({ id }) => id),
  ]);
  // Nobody else in this test gets the clan name, so this option must say "Fewer than 3".
  await app.backend.sql(`update profiles set clan_name = 'Mntungwa' where id = $1`, [me.id]);
  const event_id = await app.backend.insert('events', {
    author_id: me.id,
    title: 'Kwela night',
    event_date: localDay(),
    capacity: 1,
  });
  await app.backend.insert('event_rsvps', { event_id, user_id: kagiso.id, status: 'going' });
  await app.backend.insert('event_rsvps', { event_id, user_id: maybeGuest.id, status: 'maybe' });
  // string_agg over no rows gives null, so the team is null again once the last role is revoked.
  // Both counts cover the whole table, so notifications of these types from elsewhere would change
  // them.
  const storedState = app.row(
    `select (select string_agg(p.username || ' ' || r.role, ', ') from event_roles r join profiles p on p.id = r.user_id) as team,
      (select count(*)::int from notifications where type = 'event_role') as told,
      (select count(*)::int from notifications where type = 'event_invite') as invited`,
  );
  await app.open(me, `/event/${event_id}`);
  await app.pressEach(storedState, [
    ['Manage Team', {}, 'Add from attendees'],
    [
      '@kagiso > Scanner',
      { team: 'kagiso scanner', told: 1 },
      '@kagiso is now Scanner!',
      'Could not assign role',
    ],
    [
      'Revoke the role of @kagiso',
      { team: null, told: 0 },
      'Role revoked from @kagiso',
      'Could not revoke role',
    ],
    ['@unsure > Scanner', { team: 'unsure scanner', told: 1 }, '@unsure is now Scanner!'],
    ['Close', {}],
    ['Invite My People > Same clan, Mntungwa, Fewer than 3', {}, 'Invite'],
    ['Same surname, Khumalo, 3', {}, 'Invite 3 people'],
    ['Invite 3 people', { invited: 3 }, 'Invited 3 people', 'Could not send invites.'],
  ]);
});

test('updates the open event page when an act is removed', async () => {
  const [host, dj] = await app.people('picky_host', 'dj_off');
  const night = { author_id: host.id, title: 'Deep End', event_date: '2099-01-01' };
  const event_id = await app.backend.insert('events', night);
  const tag = await app.backend.insert('event_guests', { event_id, user_id: dj.id, role: 'dj' });
  await app.open(dj, `/event/${event_id}`);
  await expectVisible('On the line-up');
  // The host deletes the row while the page of the act stays open, so the page has to notice the
  // change by itself. Without throwOnError a refused delete would first show up as a puzzling
  // failure in the next line.
  await host.client.from('event_guests').delete().eq('id', tag).throwOnError();
  await expectHidden('On the line-up');
});

test('shows attendance instead of the scanner after the event', async () => {
  const [host, keeper, guest] = await app.people('morning_host', 'keeper', 'let_in');
  const night = { author_id: host.id, title: 'Last Night', event_date: addDays(localDay(), -2) };
  const event_id = await app.backend.insert('events', night);
  for (const { id } of [keeper, guest])
    await app.backend.insert('event_rsvps', { event_id, user_id: id, status: 'going' });
  await app.backend.insert('event_roles', { event_id, user_id: keeper.id, role: 'scanner' });
  await app.backend.insert('event_checkins', { event_id, user_id: guest.id });
  await app.open(host, `/event/${event_id}`);
  await expectVisible('See who came');
  await expectHidden('Scan tickets');
  await expectHidden('LIVE');
  // The team member at the door counts as present without a check-in, in the recap and on the dashboard.
  await expectVisible('As many people checked in as had locked in');
  await tapThrough('Organizer Dashboard');
  // Two people are going, one with a check-in and one with the scanner role, so 2 of 2 gives 100%.
  await expectVisible('2 checked in, 100% rate');
  await tapThrough('See who came');
  await expectVisible('@let_in, Ref');
  await expectVisible('Not checked in');
  await expectHidden('VERIFY TICKET AT DOOR');
});

test('undoes a check-in after a confirmation', async () => {
  const [host, guest] = await app.people('calm_host', 'wrong_guest');
  // Starting at midnight today, the event has begun at whatever hour the test runs.
  const night = { author_id: host.id, title: 'Open Door', event_date: localDay(), event_time: '00:00' };
  const event_id = await app.backend.insert('events', night);
  await app.backend.insert('event_rsvps', { event_id, user_id: guest.id, status: 'going' });
  await app.backend.insert('event_checkins', { event_id, user_id: guest.id });
  const storedState = app.row(
    'select count(*)::int as guests from event_checkins where event_id = $1',
    event_id,
  );
  await app.open(host, `/event/${event_id}`);
  await tapThrough('Scan tickets > Manual');
  await expectVisible('CHECKED IN — 1 / 1');
  // The first press asks for confirmation and the second removes the row, so the counter goes from
  // 1 / 1 to 0 / 1.
  await app.pressEach(storedState, [
    [
      'Undo the check-in of @wrong_guest > Undo',
      { guests: 0 },
      'CHECKED IN — 0 / 1',
      'The check-in could not be undone',
    ],
  ]);
  // The RSVP survives the undo, so the guest is still listed, now as waiting.
  await expectVisible('Pending');
});
