import { runningEventTimes } from '../../core/time/testing';
import { addDays, localDay } from '../../core/time/time';
import { renderApp } from './renderApp';
import { expectVisible, isVisible, tapThrough } from './userActions';

const app = renderApp();

const SCREENS = [
  ['Saved', 'Saved unavailable'],
  ['Vibed', 'Vibed unavailable'],
  ['Passport', 'Passport unavailable'],
  ['Following', 'Following unavailable'],
  ['Co-Host', 'Co-Host unavailable'],
  ['Activity', 'Activity unavailable'],
  ['Gallery', 'Part of your gallery unavailable'],
  ['Find Them > All Ravazu', 'Could not load Ravazu'],
  ['Back > Crossed', 'Your crossed paths could not be loaded'],
  ['Back > My Tickets', 'Your tickets could not be loaded'],
  ['Back > Clubs', 'Your clubs unavailable'],
  ['Close > Settings > Blocked people', 'This list could not be loaded'],
  ['Close > Back > Pings', 'Your Pings could not be loaded'],
  ['Rezuva Vo', 'Your chats could not be loaded'],
  ['Crew', "Your crew's news could not be loaded"],
  ['Lineup', 'This day could not be loaded'],
  ['Explore', 'Explore could not be loaded'],
  ['Open Talent Rovor leaderboard', 'The board could not be loaded'],
];

test('shows errors instead of empty lists on all screens', async () => {
  const [me] = await app.people('lebo');
  await app.open(me);
  await tapThrough('Rera Vode');
  await expectVisible('No events posted yet');
  await app.unreadable(async () => {
    for (const [way, errorText] of SCREENS) {
      await tapThrough(way);
      await expectVisible(errorText);
    }
  });
});

test('shows an error instead of an empty form', async () => {
  const [me] = await app.people('zola');
  await app.unreadable(async () => {
    await app.open(me);
    await tapThrough('Rera Vode > Find Me');
    await expectVisible('Your details could not be loaded');
  });
  await tapThrough('Retry');
  await expectVisible('My Interests');
});

test('shows errors for event updates and the waitlist', async () => {
  const [host, guest, me] = await app.people('host', 'kagiso', 'thandi');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Roof party',
    ...runningEventTimes(),
    capacity: 1,
  });
  await app.backend.insert('event_rsvps', { event_id, user_id: guest.id, status: 'going' });
  await app.backend.sql(
    'revoke execute on function event_places, updates_at from public, anon, authenticated',
  );
  await app.open(me, `/event/${event_id}`);
  await expectVisible('Waitlist unavailable');
  await expectVisible('Event Updates unavailable');
});

test("doesn't show zero attendance if it can't be read", async () => {
  const [host, guest, me] = await app.people('sizwe', 'aphiwe', 'busi');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Last night',
    event_date: addDays(localDay(), -1),
    event_time: '23:00',
    end_time: '23:59',
  });
  await app.backend.insert('event_rsvps', { event_id, user_id: guest.id, status: 'going' });
  await app.backend.insert('event_checkins', { event_id, user_id: guest.id });
  await app.backend.sql('revoke execute on function event_tonight from public, anon, authenticated');
  await app.open(me, `/event/${event_id}`);
  await expectVisible('Moments unavailable');
  expect(isVisible('No verified turnout')).toBe(false);
});
