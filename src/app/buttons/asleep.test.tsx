import { setTimeout as pause } from 'node:timers/promises';
import { AppState, type AppStateStatus } from 'react-native';
import { waitUntil } from '../../core/backend/testing';
import { runningEventTimes } from '../../core/time/testing';
import * as time from '../../core/time/time';
import { renderApp } from './renderApp';
import { dismissToast, expectHidden, expectVisible, tapThrough, write } from './userActions';

const app = renderApp();

const listeners = new Set<(state: string) => void>();
jest.spyOn(AppState, 'addEventListener').mockImplementation((_, listener) => {
  listeners.add(listener as never);
  return { remove: () => void listeners.delete(listener as never) } as never;
});
const turn = (state: AppStateStatus) => {
  AppState.currentState = state;
  for (const listener of [...listeners]) listener(state);
};

/** Simulates ten minutes of sleep: the phone receives nothing, and its dead socket reports no error. */
async function asleep(work: () => Promise<unknown>) {
  const { backendServices } = await import('../../core/backend/backendClient');
  const { realtime } = await backendServices();
  await waitUntil(
    () => realtime.isConnected() && realtime.getChannels().every(({ state }) => state === 'joined'),
  );
  turn('background');
  const getSocket = () => (realtime as any).socketAdapter.getSocket().conn;
  const closedSocket = getSocket();
  closedSocket.onmessage = () => {};
  await work();
  await pause(1000);
  const { now } = Date;
  Date.now = () => now() + 600_000;
  turn('active');
  return { hasNewLine: () => getSocket() !== closedSocket };
}

test('updates conversations and event pages after the phone slept', async () => {
  const [me, sipho] = await app.people('lebo', 'sipho');
  const say = (body: string) =>
    app.backend.insert('messages', {
      sender_id: sipho.id,
      recipient_id: me.id,
      body,
      request_accepted: true,
    });
  const event = await app.backend.insert('events', {
    author_id: sipho.id,
    title: 'Kwela night',
    event_date: time.localDay(),
  });
  await say('Coming?');
  await sipho.client.rpc('stay_online').throwOnError();
  await app.open(me);
  await tapThrough('Rezuva Vo > @sipho');
  await expectVisible('Online');
  const { hasNewLine: hasOpenedSocket } = await asleep(async () => {
    await say('We moved');
    await app.backend.sql(
      `update profiles set is_online = false, last_seen = now() - interval '1 hour' where id = $1`,
      [sipho.id],
    );
  });
  await expectVisible('We moved');
  expect(hasOpenedSocket()).toBe(false);
  await expectVisible('Offline');
  await say('To the pier');
  await expectVisible('To the pier');

  await app.open(me, `/event/${event}`);
  await expectVisible('Kwela night');
  await asleep(() => app.backend.sql(`update events set title = 'Pier night' where id = $1`, [event]));
  await expectVisible('Pier night');
});

test('removes paused offers from an open event page after sleep', async () => {
  const [me, owner] = await app.people('naledi', 'nomsa');
  await app.backend.insert('ad_campaigns', {
    business_id: await app.backend.insert('business_profiles', {
      user_id: owner.id,
      business_name: 'Nomsa’s Fire',
    }),
    name: 'Braai',
    headline: 'Wors for R 35',
    status: 'active',
    targeting: { event_phases: ['pre_event'] },
  });
  const event = await app.backend.insert('events', {
    author_id: owner.id,
    title: 'Roof night',
    event_date: '2099-01-01',
  });
  await app.open(me, `/event/${event}`);
  await expectVisible('Wors for R 35');
  await asleep(() => app.backend.sql(`update ad_campaigns set status = 'paused'`));
  await expectHidden('Wors for R 35');
});

test('hides an act that ended while the phone slept', async () => {
  const [me, sipho] = await app.people('zola', 'mandla');
  const event = await app.backend.insert('events', {
    author_id: sipho.id,
    title: 'Mbaqanga night',
    ...runningEventTimes(),
  });
  await app.backend.insert('event_now_playing', { event_id: event, artist_name: 'Oskido' });
  await app.open(me, `/event/${event}`);
  await expectVisible('NOW PLAYING');
  await asleep(() => app.backend.sql('update event_now_playing set is_active = false'));
  await expectHidden('Oskido');
});

test('refreshes the profile and the crew feed after sleeping overnight', async () => {
  const [me, sipho] = await app.people('anele', 'themba');
  await app.backend.insert('follows', { follower_id: me.id, following_id: sipho.id });
  await app.backend.insert('stories', { user_id: sipho.id, media_url: 'https://x.test/1.jpg' });
  const event = await app.backend.insert('events', {
    author_id: me.id,
    title: 'Marabi night',
    event_date: '2099-01-01',
  });
  await app.open(me);
  await tapThrough('Rezuva Vo > Crew');
  await expectVisible('Story by themba');
  await asleep(() => app.backend.sql('delete from stories'));
  await expectHidden('Story by themba');

  await tapThrough('Rera Vode');
  await expectVisible('Quiet so far');
  await asleep(async () => {
    await app.backend.insert('event_rsvps', { event_id: event, user_id: sipho.id, status: 'going' });
    jest.spyOn(time, 'localDay').mockReturnValue('2098-12-31');
  });
  await expectVisible('Total Activity');
});

test('shows taken gigs and rejects outdated offers after sleep', async () => {
  const [me, lwazi] = await app.people('zuko', 'lwazi');
  const gig_id = await app.backend.insert('gig_posts', { user_id: me.id, title: 'Carry a piano' });
  const price = { price_min: 500, price_max: 700 };
  const offer = { user_id: lwazi.id, service_type: 'Bakkie', available: true, ...price };
  await app.backend.insert('service_nodes', offer);
  await app.open(me);
  await tapThrough('Explore > Yolv services · live > Gig Mode');
  await expectVisible('Nobody has taken it yet.');
  await asleep(() => app.backend.insert('gig_acceptances', { gig_id, worker_id: lwazi.id }));
  await expectVisible('@lwazi');
  await tapThrough('Gig Mode ON > Book lwazi');
  for (const field of ['Pickup Address', 'Drop-off Address', 'Date & Time']) await write(field, 'Sunday');
  await asleep(() => app.backend.sql(`update service_nodes set service_type = 'Packing'`));
  await tapThrough('Book');
  await expectVisible('They offer something else now, Packing. Nothing was booked.');
  await dismissToast();
  await tapThrough('Book');
  await expectVisible('Agreed');
});
