import { shortDate } from '../../core/time/dates';
import { localDay } from '../../core/time/time';
import { monthNameOf } from '../../discover/lineup/lineupDays';
import { renderApp } from './renderApp';
import { expectHidden, expectVisible, isVisible, tapThrough, write } from './userActions';

const app = renderApp();

let mockFeel: (reading: object) => void;
jest.mock('../../device/accelerometer', () => ({
  watchAccelerometer(listener: typeof mockFeel) {
    mockFeel = listener;
    return () => {};
  },
}));

/** Adds an event late today, so that it is still upcoming. */
async function post(title: string, row: object = {}) {
  const [{ id: author_id }] = await app.people(`host_of_${title}`);
  const when = { event_date: localDay(), event_time: '23:59' };
  return app.backend.insert('events', { author_id, title, ...when, ...row });
}

test('filters events in the Lineup', async () => {
  const [me] = await app.people('lebo');
  await post('Braai', { category: 'food' });
  const event_id = await post('Gala', { category: 'music', price: '180' });
  await app.backend.insert('event_rsvps', { event_id, user_id: me.id, status: 'going' });
  const list = async () => ({ today: ['Braai', 'Gala'].filter((title) => isVisible(`${title}, 23:59`)) });
  await app.open(me);
  await tapThrough('Lineup');
  await expectVisible('2 yolvs');
  await app.pressEach(list, [
    ['🎫 Free', { today: ['Braai'] }],
    ['⚡ Locked In', { today: ['Gala'] }],
    ['All Zuzez', { today: ['Braai', 'Gala'] }],
    ['Music', { today: ['Gala'] }],
    ['All', { today: ['Braai', 'Gala'] }],
  ]);
});

test('shows the whole month in the Lineup and returns from a search', async () => {
  const [me] = await app.people('nomonth');
  await post('Potjie');
  const today = localDay();
  await app.open(me);
  await tapThrough('Lineup');
  await expectVisible('Potjie, 23:59');
  await expectHidden(`Potjie, ${shortDate(today, { weekday: true })}`);
  await tapThrough(`All of ${monthNameOf(today).slice(0, 3)}`);
  await expectVisible(`Potjie, ${shortDate(today, { weekday: true })}`);

  await tapThrough('Search events');
  await write('Search events', 'Zebra');
  await expectVisible('No yolvs match “Zebra”');
  await expectHidden('Potjie, 23:59');
  await tapThrough('Close search');
  await expectVisible('Potjie, 23:59');
});

test.each([
  // "Upcoming" is filtered on the device, so search in another tab.
  [
    'Vuv Uvod > For You',
    'Search...',
    'The feed could not be loaded',
    'Try again',
    'Nothing found for “Zebra”',
  ],
  ['Lineup > Search events', 'Search events', 'Search unavailable', 'Retry', 'No yolvs match “Zebra”'],
  ['Explore', 'Search events, artists, and venues', 'Search unavailable', 'Retry', 'No results for "Zebra"'],
])(
  'distinguishes a failed search from no results in %s',
  async (way, field, problem, retryLabel, emptyText) => {
    const [me] = await app.people(`fan_of_${way.slice(0, 3)}`);
    await post(`Night in ${way.slice(0, 3)}`);
    await app.open(me);
    await tapThrough(way);
    await expectVisible(`Night in ${way.slice(0, 3)}`);
    await app.unreadable(async () => {
      await write(field, 'Zebra');
      await expectVisible(problem);
      await expectHidden(emptyText);
    });
    await tapThrough(retryLabel);
    await expectVisible(emptyText);
  },
);

test('hides events and photos of blocked hosts', async () => {
  const [me] = await app.people('sane');
  const event_id = await post('Exes', { cover_url: 'https://a/exes.jpg' });
  await post('Friends', { cover_url: 'https://a/friends.jpg' });
  await app.backend.sql(
    'insert into user_blocks (blocker_id, blocked_id) select $1, author_id from events where id = $2',
    [me.id, event_id],
  );
  await app.open(me);
  await tapThrough('Lineup');
  await expectVisible('Friends, 23:59');
  await expectHidden('Exes');
  await tapThrough('Explore');
  await expectVisible('Event: Friends');
  await expectHidden('Event: Exes');
  await expectVisible('Photo from Friends');
  await expectHidden('Photo from Exes');
});

test('opens an event on shake, unless a screen is open', async () => {
  const [me, friend] = await app.people('zola', 'friend');
  await post('Shaken');
  await app.open(me);
  await tapThrough('Vuv Uvod');
  await expectVisible('Shaken');
  const { now } = Date;
  /** Simulates a shake at a later time, because shakes are throttled. */
  const shake = (later: number) => {
    Date.now = () => now() + later;
    for (const x of [0, 3]) mockFeel({ x, y: 0, z: 1 });
    Date.now = now;
  };
  const { openConversation, screenStack } = await import('../../shell/screens');
  const open = () => screenStack.get().map(({ name }) => name);
  openConversation(friend);
  await expectVisible('Message');
  shake(0);
  expect(open()).toEqual(['conversation']);
  await tapThrough('Back');
  shake(10_000);
  expect(open()).toEqual(['event']);
});

test('requires a reason to report a reel on the photo wall', async () => {
  const [me, star] = await app.people('wall_fan', 'wall_star');
  const reel_id = await app.backend.insert('reels', {
    user_id: star.id,
    media_url: star.file('night.mp4'),
    thumbnail_url: star.file('still.jpg'),
  });
  const storedState = app.row('select max(reason) as reason from reel_reports where reel_id = $1', reel_id);
  await app.open(me);
  await tapThrough('Explore > Photo');
  await app.pressEach(storedState, [
    ['Report this photo', {}, 'Why are you reporting this?'],
    ['Misleading', { reason: 'misleading' }, 'Thanks. Report submitted.'],
  ]);
});
