import { setTimeout as pause } from 'node:timers/promises';
import { render, renderHook } from '@testing-library/react-native/pure';
import { Activity, type PropsWithChildren } from 'react';
import { hush, loseAnswers, testBackend, until } from '../../core/backend/testing';
import { DAY, localDay } from '../../core/time/time';
import type { Event } from '../../data/records';
import type { IdentityState } from '../../shell/identity/useIdentity';
import type { AuthState } from '../../shell/session/useAuth';
import type { EventSection, FeedSection } from '../../shell/slots';
import { missing, press, see } from './hand';

// The field of the tests' phone has no text to select.
jest.mock('../../device/selectAll', () => ({ selectAll() {} }));

/** What a screen holds while the same person acts, or hears of it, in a second place. */
const world = testBackend();

test('whoever is taken off the team hears it once, though the door stands open over the page', async () => {
  const { setTeller } = await import('../../core/tell');
  const { useEventRole } = await import('../../eventkit/useEventRole');
  const { backend, app } = world;
  const [host, scanner] = await Promise.all([backend.person('host'), backend.person('scanner')]);
  const event = await backend.insert('events', { author_id: host.id, title: 'Kwela night' });
  const told: string[] = [];
  setTeller((message) => told.push(message));
  const give = () => backend.insert('event_roles', { event_id: event, user_id: scanner.id, role: 'scanner' });

  await app.signIn(scanner);
  let role = await give();
  const places = [1, 2].map(() => renderHook(() => useEventRole(event, scanner.id, host.id)));
  const bothAre = (canScan: boolean) =>
    until(() => places.every(({ result }) => !result.current.loading && result.current.canScan === canScan));
  const takeBack = async () => {
    await host.client.from('event_roles').delete().eq('id', role).throwOnError();
    await bothAre(false);
  };
  await bothAre(true);
  await app.listening();
  await takeBack();
  expect(told).toEqual(['You are no longer on the team of this Yolv.']);
  role = await give();
  await bothAre(true);
  await takeBack();
  expect(told).toHaveLength(2);
  for (const { unmount } of places) unmount();
  setTeller(null);
});

test('whoever is asked to help at a door that no live feed reaches has its tools once they look again', async () => {
  const { shortBreak } = await import('../../core/backend/backAgain');
  const { useEventRole } = await import('../../eventkit/useEventRole');
  const { backend, app } = world;
  const [host, helper] = await Promise.all([backend.person('crowded'), backend.person('helper')]);
  const event_id = await backend.insert('events', { author_id: host.id, title: 'Full house' });
  await app.signIn(helper);
  const { result, unmount } = renderHook(() => useEventRole(event_id, helper.id, host.id));
  await until(() => !result.current.loading);
  await app.listening();
  await backend.sql('alter publication supabase_realtime drop table event_roles');
  const role = await backend.insert('event_roles', { event_id, user_id: helper.id, role: 'scanner' });
  await until(() => {
    shortBreak.tell();
    return result.current.canScan;
  });
  await backend.sql('delete from event_roles where id = $1', [role]);
  await result.current.reload();
  await until(() => !result.current.canScan);
  unmount();
  await backend.sql('alter publication supabase_realtime add table event_roles');
});

test('a winner called while the card is still being read gives way to a later call from another phone', async () => {
  const { callsOf, useCalls } = await import('../../sport/match/useCalls');
  const { backend, app } = world;
  const [coach, fan] = await Promise.all([backend.person('coach'), backend.person('fan')]);
  const event = await backend.insert('events', { author_id: coach.id, title: 'Derby', category: 'sport' });
  const add = async (name: string, position: number) => ({
    id: await backend.insert('sport_teams', { event_id: event, name, position }),
    name,
  });
  const teams = [await add('Lions', 1), await add('Bulls', 2)];
  const [lions, bulls] = callsOf(teams);
  expect(callsOf(teams, teams[1].id)).toMatchObject([
    { label: 'Bulls', side: 'home' },
    { label: 'Lions', side: 'away' },
    { label: 'Draw' },
  ]);
  await app.signIn(fan);

  const { fetch } = globalThis;
  let goOn = () => {};
  const slow = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  globalThis.fetch = async (...request) => {
    const answer = await fetch(...request);
    if (String(request[0]).includes('/sport_teams')) await slow;
    return answer;
  };
  const { result, unmount } = renderHook(() => useCalls(event, fan.id));
  const pick = () => result.current.value?.pick;
  await result.current.vote(lions);
  goOn();
  globalThis.fetch = fetch;
  await until(() => result.current.state === 'ready');
  expect(pick()).toBe('Lions');

  const later = { p_event: event, p_side: bulls.side, p_team: bulls.teamId, p_label: bulls.label };
  await fan.client.rpc('cast_match_prediction', later).throwOnError();
  result.current.reload();
  await until(pick, (name) => name === 'Bulls');
  unmount();
});

test('whoever stands at a venue is no longer said to be there once the event moves away', async () => {
  const { ThemeProvider } = await import('../../theme');
  const { default: CheckInNudge } = await import('../../feed/topLine/CheckInNudge');
  const { LocationService } = await import('../../device/place/locationService');
  const { backend, app } = world;
  const [host, fan] = await Promise.all([backend.person('moving_host'), backend.person('early_fan')]);
  const here = { lat: -26.2, lon: 28.04 };
  const night = { author_id: host.id, title: 'Cellar Jazz', venue_name: 'The Yard', event_date: localDay() };
  const event = await backend.insert('events', { ...night, event_time: '00:00', end_time: '23:59', ...here });
  await backend.insert('saved_events', { event_id: event, user_id: fan.id });
  await app.signIn(fan);
  LocationService.requestAndGet = async () => here;
  LocationService.isAllowed = async () => true;

  const section = { userId: fan.id, onOpenEventById() {} } as unknown as FeedSection;
  const { unmount } = render(<CheckInNudge section={section} people={null} />, { wrapper: ThemeProvider });
  await see("You're at The Yard");
  await app.listening();
  await host.client
    .from('events')
    .update({ venue_name: 'The Pier', lat: -29.8 })
    .eq('id', event)
    .throwOnError();
  await missing("You're at");
  unmount();
});

test('a list that is read now shows the new hour of an event that was put off while no screen listened', async () => {
  const { ThemeProvider } = await import('../../theme');
  const { AuthContext } = await import('../../shell/session/useAuth');
  const { UpcomingStrip } = await import('../../discover/lineup/UpcomingStrip');
  const { eventStore } = await import('../../eventkit/eventStore');
  const { readEvent } = await import('../../eventkit/reads');
  const { backend, app } = world;
  const [host, fan] = await Promise.all([backend.person('late_host'), backend.person('back_from_chats')]);
  const night = { author_id: host.id, title: 'Late Kwaito', event_date: localDay(Date.now() + DAY) };
  const event = await backend.insert('events', { ...night, event_time: '20:00' });
  await app.signIn(fan);
  await readEvent(event);
  await host.client.from('events').update({ event_time: '22:30' }).eq('id', event).throwOnError();

  const list = (
    <AuthContext value={{ user: { id: fan.id } } as AuthState}>
      <UpcomingStrip day={localDay()} turn={0} onSelect={() => {}} />
    </AuthContext>
  );
  const { unmount } = render(list, { wrapper: ThemeProvider });
  await see('22:30');
  expect(eventStore.event(event)?.profiles).toMatchObject({ id: host.id });
  unmount();
});

test('saved events stand with the day to which they were put off while another tab was in front', async () => {
  const { useOwnEvents } = await import('../../profile/tabs/useOwnEvents');
  const { eventStore } = await import('../../eventkit/eventStore');
  const { backend, app } = world;
  const [host, fan] = await Promise.all([backend.person('saved_host'), backend.person('saving_fan')]);
  const [planned, putOff] = [localDay(Date.now() + DAY), localDay(Date.now() + 3 * DAY)];
  const event = await backend.insert('events', { author_id: host.id, title: 'Jazz', event_date: planned });
  await backend.insert('saved_events', { event_id: event, user_id: fan.id });
  await app.signIn(fan);
  let mode: 'visible' | 'hidden' = 'visible';
  const wrapper = ({ children }: PropsWithChildren) => <Activity mode={mode}>{children}</Activity>;
  const { result, rerender, unmount } = renderHook(
    () => useOwnEvents('saved', { userId: fan.id, turn: 0, touchDowns: 0 }),
    { wrapper },
  );
  await until(() => result.current.state === 'ready');
  mode = 'hidden';
  rerender(undefined);
  await host.client.from('events').update({ event_date: putOff }).eq('id', event).throwOnError();
  mode = 'visible';
  rerender(undefined);
  await until(() => eventStore.event(event)?.event_date === putOff);
  unmount();
});

test('whoever looks at a venue’s page for tonight finds it below a whole season that was posted since', async () => {
  const { usePerson } = await import('../../people/person/usePerson');
  const { AuthContext } = await import('../../shell/session/useAuth');
  const { IdentityContext } = await import('../../shell/identity/useIdentity');
  const { backend, app } = world;
  const [venue, guest] = await Promise.all([backend.person('jazz_cellar'), backend.person('out_tonight')]);
  await backend.sql(
    `insert into events (author_id, title, event_date, created_at)
     select $1, 'Night ' || n, app.today() + n, now() + n * interval '1 second' from generate_series(0, 39) n`,
    [venue.id],
  );
  await app.signIn(guest);
  const identity = { applyProfilePrivacy: (profile: object) => profile } as IdentityState;
  const wrapper = ({ children }: PropsWithChildren) => (
    <AuthContext value={{ user: { id: guest.id } } as AuthState}>
      <IdentityContext value={identity}>{children}</IdentityContext>
    </AuthContext>
  );
  const { result, unmount } = renderHook(() => usePerson(venue.id), { wrapper });
  await until(() => result.current.events.total === 40);
  result.current.events.more();
  await until(() => result.current.events.rows.some(({ title }) => title === 'Night 0'));
  unmount();
});

test('an event that moved while another tab was in front stays there, however often the reader comes back to the feed', async () => {
  const { useFeedList } = await import('../../feed/list/useFeedList');
  const { OPENING_FILTER } = await import('../../feed/filter');
  const { eventStore } = await import('../../eventkit/eventStore');
  const { readEvent } = await import('../../eventkit/reads');
  const { backend, app } = world;
  const [host, fan] = await Promise.all([backend.person('pier_host'), backend.person('comes_back')]);
  const night = { author_id: host.id, title: 'Mbaqanga', event_date: localDay(Date.now() + DAY) };
  const event = await backend.insert('events', { ...night, venue_name: 'The Yard' });
  await app.signIn(fan);
  let mode: 'visible' | 'hidden' = 'visible';
  const wrapper = ({ children }: PropsWithChildren) => <Activity mode={mode}>{children}</Activity>;
  const given = {
    userId: fan.id,
    isReady: true,
    interests: [],
    refreshKey: 0,
    keepsPlace: () => false,
    now: Date.now(),
  };
  const { result, rerender, unmount } = renderHook(() => useFeedList({ ...given, filter: OPENING_FILTER }), {
    wrapper,
  });
  await until(() => result.current.events.length);
  const places = [];
  for (const change of [{ venue_name: 'The Pier' }, null]) {
    mode = 'hidden';
    rerender(undefined);
    if (change) await host.client.from('events').update(change).eq('id', event).throwOnError();
    if (change) await readEvent(event);
    mode = 'visible';
    rerender(undefined);
    await pause(1500); // what is shown is laid by for the next visit
    places.push(eventStore.event(event)?.venue_name);
  }
  expect(places).toEqual(['The Pier', 'The Pier']);
  unmount();
});

test('whoever says on another device when they were born is let in here too', async () => {
  const { AuthProvider } = await import('../../shell/session/AuthProvider');
  const { useAuth } = await import('../../shell/session/useAuth');
  const { useAgeRefusal } = await import('../../eventkit/answer/useAgeRefusal');
  const { backend, app } = world;
  const fan = await backend.person('no_birthday');
  await backend.sql('update profiles set birth_date = null, birth_year = null where id = $1', [fan.id]);
  await app.signIn(fan);
  const night = { id: 'e1', age_restriction: 18 } as Event;
  const { result, unmount } = renderHook(
    () => ({ refusal: useAgeRefusal(night), again: useAuth().refreshProfile }),
    { wrapper: AuthProvider },
  );
  await until(() => result.current.refusal?.includes('Add your birthday'));
  await fan.client.from('profiles').update({ birth_date: '1990-05-01' }).eq('id', fan.id).throwOnError();
  await result.current.again();
  await until(() => !result.current.refusal);
  unmount();
});

test('at the door the next guest who is tapped takes the place of what was said of the last one', async () => {
  const { ThemeProvider } = await import('../../theme');
  const { ManualCheckIn } = await import('../../organiser/door/ManualCheckIn');
  const { backend, app } = world;
  const [host, ...guests] = await Promise.all(
    ['door_host', 'first_guest', 'second_guest'].map((name) => backend.person(name)),
  );
  const night = { author_id: host.id, title: 'Marabi night', event_date: localDay() };
  const event_id = await backend.insert('events', night);
  const event = { id: event_id, ...night } as Event;
  for (const { id } of guests)
    await backend.insert('event_rsvps', { event_id, user_id: id, status: 'going' });
  await app.signIn(host);
  const door = <ManualCheckIn event={event} counts={undefined} onArrival={() => {}} onUndone={() => {}} />;
  const { unmount } = render(door, { wrapper: ThemeProvider });
  await press('@first_guest > Check in');
  await see('@first_guest checked in!');
  await press('@second_guest');
  await missing('@first_guest checked in!');
  unmount();
});

test('whoever disappears is no longer online in the open list of chats', async () => {
  const { isOnline } = await import('../../data/people/isOnline');
  const { useConversations } = await import('../../messages/chats/useConversations');
  const { backend, app } = world;
  const [me, friend] = await Promise.all([backend.person('lerato'), backend.person('in_danger')]);
  await backend.insert('messages', { sender_id: friend.id, recipient_id: me.id, body: 'I am off' });
  await friend.client.rpc('stay_online').throwOnError();
  await app.signIn(me);
  const { result, unmount } = renderHook(() => useConversations(me.id));
  const isSeen = () => isOnline(result.current.rows[0]?.partner, new Date());
  await until(isSeen);
  await app.listening();
  await friend.client.rpc('panic_disappear').throwOnError();
  await until(() => !isSeen());
  unmount();
});

test('the line for a place shows on whatever device one joined it, and where only the answer got lost', async () => {
  const { AuthContext } = await import('../../shell/session/useAuth');
  const { useOwnDevices } = await import('../useOwnDevices');
  const { usePlaces } = await import('../../event/places/usePlaces');
  const { answer } = await import('../../eventkit/answer/answering');
  const { ANSWER_WORDS } = await import('../../eventkit/answer/answers');
  const { eventStore } = await import('../../eventkit/eventStore');
  const { wait } = await import('../../eventkit/answer/waitlist');
  const { readEvent } = await import('../../eventkit/reads');
  const { backend, app } = world;
  const [host, fan] = await Promise.all([backend.person('full_host'), backend.person('patient_fan')]);
  const rsvp_tiers = JSON.stringify([{ id: 'vip', name: 'VIP', capacity: 1, sold_out: true }]);
  const event_id = await backend.insert('events', { author_id: host.id, title: 'Full house', rsvp_tiers });
  await app.signIn(fan);
  await readEvent(event_id);
  const wrapper = ({ children }: PropsWithChildren) => (
    <AuthContext value={{ user: { id: fan.id } } as AuthState}>{children}</AuthContext>
  );
  const { result, unmount } = renderHook(
    () => {
      useOwnDevices();
      return usePlaces(event_id, fan.id);
    },
    { wrapper },
  );
  const isIn = (line: string | null) =>
    until(() => !result.current.isReading && result.current.ownLine === line);
  await isIn(null);
  await app.listening();

  const place = { event_id, user_id: fan.id, tier_id: 'vip' };
  await fan.client.from('event_waitlist').insert(place).throwOnError();
  const road = fan.client.channel(`own:${fan.id}`, { config: { private: true } });
  await new Promise((resolve) => road.subscribe(resolve));
  await road.send({ type: 'broadcast', event: 'deed', payload: { about: 'event marks', id: event_id } });
  await isIn('vip');

  expect(await wait(event_id, fan.id, null)).toBe(true);
  await isIn(null);
  const quiet = hush();
  loseAnswers('/event_waitlist', 2, 1500);
  expect(await wait(event_id, fan.id, 'vip')).toBe(false);
  quiet.mockRestore();
  // What the tap had shown until then is gone from the screen.
  await pause(1000);
  await isIn('vip');

  // Who says that they don't come leaves it, also when they had said so before they joined it.
  for (let time = 0; time < 2; time++) {
    expect(await answer(eventStore.event(event_id)!, fan.id, 'not_going', ANSWER_WORDS.onPage)).toBe(true);
    expect(await backend.sql('select from event_waitlist where event_id = $1', [event_id])).toEqual([]);
    await isIn(null);
    if (!time) await wait(event_id, fan.id, 'vip');
  }
  unmount();
});

test('what one feels about an event on its page shows on its card too', async () => {
  const { ThemeProvider } = await import('../../theme');
  const { default: EventReactions } = await import('../../event/said/EventReactions');
  const { eventStore } = await import('../../eventkit/eventStore');
  const { backend, app } = world;
  const [host, fan] = await Promise.all([backend.person('felt_host'), backend.person('feeling_fan')]);
  const id = await backend.insert('events', { author_id: host.id, title: 'Gqom' });
  await fan.client
    .rpc('upsert_event_reaction', { p_event_id: id, p_user_id: fan.id, p_key: 'rocket' })
    .throwOnError();
  await app.signIn(fan);
  const section = { event: { id }, userId: fan.id } as unknown as EventSection;
  const { unmount } = render(<EventReactions {...section} />, { wrapper: ThemeProvider });
  for (const [name, shown] of [
    ['Gem', 'gem'],
    ['Crown', 'crown'],
    ['Crown', 'gem'],
    // The page offers no such one: it was given on the card.
    ['Gem', 'rocket'],
  ] as const) {
    await press(name);
    await until(() => eventStore.marks(id).userReaction === shown);
  }
  unmount();
});
