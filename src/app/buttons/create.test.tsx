import { act, fireEvent, screen } from '@testing-library/react-native/pure';
import { localDay } from '../../core/time/time';
import { renderApp } from './renderApp';
import { dismissToast, expectVisible, tapThrough, write } from './userActions';

const app = renderApp();

test('edits, cancels and deletes an event', async () => {
  const [me, guest] = await app.people('lebo', 'guest');
  const post = (title: string, more: object = {}) =>
    app.backend.insert('events', {
      ...{ author_id: me.id, title, event_date: localDay(), event_time: '23:59' },
      ...more,
    });
  const event_id = await post('Braai', { rsvp_tiers: '[{"id":"booth","name":"Booth","price":90}]' });
  await post('Gala');
  await app.backend.insert('event_rsvps', { event_id, user_id: guest.id, status: 'going' });
  const storedState = app.row(
    `select string_agg(title, ', ' order by title) filter (where status = 'published') as open,
      string_agg(title, ', ') filter (where status = 'cancelled') as off,
      string_agg(title, ', ') filter (where status = 'deleted') as gone,
      string_agg(rsvp_tiers #>> '{0,name}', ', ') as tiers,
      (select count(*)::int from notifications where recipient_id = $2 and body like '%cancelled%') as told
     from events where author_id = $1`,
    me.id,
    guest.id,
  );
  await app.open(me);
  await tapThrough('Rera Vode > Edit or delete Braai > Edit');
  // The open form must not restore the removed tier.
  await tapThrough('Edit Booth > Remove Booth');
  await write('Title', 'Big Braai');
  await app.pressEach(storedState, [
    ['Save Changes', { open: 'Big Braai, Gala', tiers: null }, 'Event updated!', 'Failed to save changes'],
    ['Edit or delete Big Braai > Edit', {}],
    [
      'Cancel Event > Cancel Event',
      { open: 'Gala', off: 'Big Braai', told: 1 },
      '',
      'Could not cancel event',
    ],
    ['Edit or delete Gala > Delete > Delete', { open: null, gone: 'Gala' }, '', 'Could not delete event'],
  ]);
});

test('reports that the edited event was deleted on another device', async () => {
  const [me] = await app.people('nomvula');
  const night = { author_id: me.id, title: 'Short', event_date: localDay(), event_time: '23:59' };
  const p_event_id = await app.backend.insert('events', night);
  await app.open(me);
  await tapThrough('Rera Vode > Edit or delete Short > Edit');
  await write('Title', 'Shorter');
  await me.client.rpc('delete_event', { p_event_id }).throwOnError();
  await tapThrough('Save Changes');
  await expectVisible('This event was deleted meanwhile.');
});

test.each([
  ['guest DJ', 'Title', 'Kwaito Friday with Oskido', 'title', 'Kwaito Friday'],
  ['dearer tier', 'Tier price', '250', "rsvp_tiers #>> '{0,price}'", '90'],
  ['smaller room', 'Capacity', '40', 'capacity::text', null],
  ['ticket shop', 'Ticket URL', 'https://tickets.example/oskido', 'ticket_url', null],
])('applies a %s only to the chosen date of a weekly event', async (what, field, text, column, regular) => {
  const [me] = await app.people(what.replace(' ', '_'));
  const night = { author_id: me.id, title: 'Kwaito Friday', event_date: localDay(), event_time: '23:59' };
  const rsvp_tiers = '[{"id":"booth","name":"Booth","price":90}]';
  const weekly = { is_recurring: true, recurrence_type: 'weekly' };
  await app.backend.insert('events', { ...night, ...weekly, rsvp_tiers });
  await app.open(me);
  await tapThrough('Rera Vode > Edit or delete Kwaito Friday > Edit > Edit Booth');
  await write(field, text);
  await tapThrough('Save Changes > Only this date');
  await expectVisible('Event updated!');
  await dismissToast();
  expect(
    await app.backend.sql(`select ${column} as said from events where author_id = $1 order by event_date`, [
      me.id,
    ]),
  ).toEqual([{ said: text }, { said: regular }]);
});

test('asks whether set times move when the start time changes', async () => {
  const [me] = await app.people('late_host');
  const night = { author_id: me.id, event_date: '2099-03-07', event_time: '20:00' };
  const schedule = JSON.stringify([
    { time: '23:00', title: 'Zahara' },
    { time: '23:30', title: 'Thabo' },
  ]);
  const weekly = { is_recurring: true, recurrence_type: 'weekly' };
  const event_id = await app.backend.insert('events', { ...night, title: 'Late Doors' });
  await app.backend.insert('events', { ...night, ...weekly, title: 'Late Show', schedule });
  await app.backend.insert('events', { ...night, title: 'Typed Show', schedule });
  await app.open(me);
  await tapThrough('Rera Vode');
  const beginLater = async (title: string, first = 'Edit') => {
    await tapThrough(`Edit or delete ${title} > ${first} > Time`);
    const hour = screen.getByLabelText('Hour');
    act(() => void fireEvent(hour, 'accessibilityAction', { nativeEvent: { actionName: 'increment' } }));
    await tapThrough('Confirm Time > Save Changes');
  };
  const saved = async (more = '') => {
    await expectVisible(`Event updated!${more}`);
    await dismissToast();
  };
  // There are no set times yet, so no question appears.
  await beginLater('Late Doors');
  await saved();
  await app.backend.insert('event_lineup', { event_id, name: 'Zahara', set_start: '23:00' });
  await beginLater('Typed Show', 'Edit > Remove Zahara');
  await saved(' Check its set times too.');
  await app.refused(async () => {
    await beginLater('Late Doors');
    await tapThrough('Keep set times');
    await expectVisible('Failed to save changes');
    await dismissToast();
  });
  // The answer is kept for the next attempt, because the change may have been stored.
  await tapThrough('Save Changes');
  await saved();
  await beginLater('Late Show');
  await tapThrough('Only this date > Move set times too');
  await saved();
  const storedState = await app.backend.sql(
    `select concat_ws(' ', title, event_time, schedule #>> '{0,time}', set_start) as times
     from events e left join event_lineup on event_id = e.id where author_id = $1 order by title, event_date`,
    [me.id],
  );
  expect(storedState.map(({ times }) => times)).toEqual([
    'Late Doors 22:00 23:00',
    'Late Show 21:00 00:00',
    'Late Show 20:00 23:00',
    'Typed Show 21:00 23:30',
  ]);
});

test('adds an act to the second day of a posted festival', async () => {
  const [me] = await app.people('river_host');
  const days = { event_date: '2099-03-07', end_date: '2099-03-08', event_time: '11:00' };
  await app.backend.insert('events', { ...days, author_id: me.id, title: 'Riverside' });
  await app.open(me);
  await tapThrough('Rera Vode > Edit or delete Riverside > Edit > Add a timeline');
  await write('Time (e.g. 22:00)', '14:00');
  await write('Activity / Set title *', 'Sunday jazz');
  await tapThrough('Day 2 > Save Changes');
  await expectVisible('Event updated!');
  const [{ schedule }] = await app.backend.sql('select schedule from events where author_id = $1', [me.id]);
  expect(schedule).toMatchObject([{ day: 2, time: '14:00', title: 'Sunday jazz' }]);
});
