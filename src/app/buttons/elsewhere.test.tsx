import { setTimeout as pause } from 'node:timers/promises';
import { render, renderHook } from '@testing-library/react-native/pure';
import { Activity, type PropsWithChildren } from 'react';
import { dropResponses, muteConsoleErrors, testBackend, waitUntil } from '../../core/backend/testing';
import { runningEventTimes } from '../../core/time/testing';
import { DAY_MS, localDay } from '../../core/time/time';
import type { Event } from '../../data/records';
import type { IdentityState } from '../../shell/identity/useIdentity';
import type { AuthState } from '../../shell/session/useAuth';
import type { EventSlotProps, FeedSlotProps } from '../../shell/slots';
import { expectHidden, expectVisible, tapThrough } from './userActions';

// Text fields in tests can't select their text.
jest.mock('../../device/selectFieldText', () => ({ selectFieldText() {} }));

/** Tests screens that stay open while their data changes on another device. */
const world = testBackend();

test('notifies a removed team member only once', async () => {
  const { setToastHandler } = await import('../../core/toast');
  const { useEventRole } = await import('../../eventkit/useEventRole');
  const { backend, app } = world;
  const [host, scanner] = await Promise.all([backend.person('host'), backend.person('scanner')]);
  const event = await backend.insert('events', { author_id: host.id, title: 'Kwela night' });
  const toasts: string[] = [];
  setToastHandler((message) => toasts.push(message));
  const give = () => backend.insert('event_roles', { event_id: event, user_id: scanner.id, role: 'scanner' });

  await app.signIn(scanner);
  let role = await give();
  const hooks = [1, 2].map(() => renderHook(() => useEventRole(event, scanner.id, host.id)));
  const expectForBoth = (canScan: boolean) =>
    waitUntil(() =>
      hooks.every(({ result }) => !result.current.loading && result.current.canScan === canScan),
    );
  const takeBack = async () => {
    await host.client.from('event_roles').delete().eq('id', role).throwOnError();
    await expectForBoth(false);
  };
  await expectForBoth(true);
  await app.listening();
  await takeBack();
  expect(toasts).toEqual(['You are no longer on the team of this Yolv.']);
  role = await give();
  await expectForBoth(true);
  await takeBack();
  expect(toasts).toHaveLength(2);
  for (const { unmount } of hooks) unmount();
  setToastHandler(null);
});

test('shows door tools after a refetch if realtime misses the role', async () => {
  const { requestsRecovered } = await import('../../core/backend/connectionSignals');
  const { useEventRole } = await import('../../eventkit/useEventRole');
  const { backend, app } = world;
  const [host, helper] = await Promise.all([backend.person('crowded'), backend.person('helper')]);
  const event_id = await backend.insert('events', { author_id: host.id, title: 'Full house' });
  await app.signIn(helper);
  const { result, unmount } = renderHook(() => useEventRole(event_id, helper.id, host.id));
  await waitUntil(() => !result.current.loading);
  await app.listening();
  await backend.sql('alter publication supabase_realtime drop table event_roles');
  const role = await backend.insert('event_roles', { event_id, user_id: helper.id, role: 'scanner' });
  await waitUntil(() => {
    requestsRecovered.emit();
    return result.current.canScan;
  });
  await backend.sql('delete from event_roles where id = $1', [role]);
  await result.current.reload();
  await waitUntil(() => !result.current.canScan);
  unmount();
  await backend.sql('alter publication supabase_realtime add table event_roles');
});

test('replaces a prediction by a later one from another device', async () => {
  const { predictionOptionsOf, useMatchPredictions } = await import('../../sport/match/useMatchPredictions');
  const { backend, app } = world;
  const [coach, fan] = await Promise.all([backend.person('coach'), backend.person('fan')]);
  const event = await backend.insert('events', { author_id: coach.id, title: 'Derby', category: 'sport' });
  const add = async (name: string, position: number) => ({
    id: await backend.insert('sport_teams', { event_id: event, name, position }),
    name,
  });
  const teams = [await add('Lions', 1), await add('Bulls', 2)];
  const [lions, bulls] = predictionOptionsOf(teams);
  expect(predictionOptionsOf(teams, teams[1].id)).toMatchObject([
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
    const response = await fetch(...request);
    if (String(request[0]).includes('/sport_teams')) await slow;
    return response;
  };
  const { result, unmount } = renderHook(() => useMatchPredictions(event, fan.id));
  const pick = () => result.current.value?.pick;
  await result.current.vote(lions);
  goOn();
  globalThis.fetch = fetch;
  await waitUntil(() => result.current.state === 'ready');
  expect(pick()).toBe('Lions');

  const later = { p_event: event, p_side: bulls.side, p_team: bulls.teamId, p_label: bulls.label };
  await fan.client.rpc('cast_match_prediction', later).throwOnError();
  result.current.reload();
  await waitUntil(pick, (name) => name === 'Bulls');
  unmount();
});

test('hides the check-in hint when the event moves elsewhere', async () => {
  const { ThemeProvider } = await import('../../theme');
  const { default: CheckInNudge } = await import('../../feed/topLine/CheckInNudge');
  const { LocationService } = await import('../../device/place/locationService');
  const { backend, app } = world;
  const [host, fan] = await Promise.all([backend.person('moving_host'), backend.person('early_fan')]);
  const here = { lat: -26.2, lon: 28.04 };
  const night = { author_id: host.id, title: 'Cellar Jazz', venue_name: 'The Yard', ...here };
  const event = await backend.insert('events', { ...night, ...runningEventTimes() });
  await backend.insert('saved_events', { event_id: event, user_id: fan.id });
  await app.signIn(fan);
  LocationService.requestAndGet = async () => here;
  LocationService.isAllowed = async () => true;

  const section = { userId: fan.id, onOpenEventById() {} } as unknown as FeedSlotProps;
  const { unmount } = render(<CheckInNudge section={section} people={null} />, { wrapper: ThemeProvider });
  await expectVisible("You're at The Yard");
  await app.listening();
  await host.client
    .from('events')
    .update({ venue_name: 'The Pier', lat: -29.8 })
    .eq('id', event)
    .throwOnError();
  await expectHidden("You're at");
  unmount();
});

test('shows an event time that changed while no screen was open', async () => {
  const { ThemeProvider } = await import('../../theme');
  const { AuthContext } = await import('../../shell/session/useAuth');
  const { UpcomingStrip } = await import('../../discover/lineup/UpcomingStrip');
  const { eventStore } = await import('../../eventkit/eventStore');
  const { readEvent } = await import('../../eventkit/eventReads');
  const { backend, app } = world;
  const [host, fan] = await Promise.all([backend.person('late_host'), backend.person('back_from_chats')]);
  const night = { author_id: host.id, title: 'Late Kwaito', event_date: localDay(Date.now() + DAY_MS) };
  const event = await backend.insert('events', { ...night, event_time: '20:00' });
  await app.signIn(fan);
  await readEvent(event);
  await host.client.from('events').update({ event_time: '22:30' }).eq('id', event).throwOnError();

  const list = (
    <AuthContext value={{ user: { id: fan.id } } as AuthState}>
      <UpcomingStrip day={localDay()} refreshKey={0} onSelect={() => {}} />
    </AuthContext>
  );
  const { unmount } = render(list, { wrapper: ThemeProvider });
  await expectVisible('22:30');
  expect(eventStore.event(event)?.profiles).toMatchObject({ id: host.id });
  unmount();
});

test('updates saved events that changed while the tab was hidden', async () => {
  const { useOwnEvents } = await import('../../profile/tabs/useOwnEvents');
  const { eventStore } = await import('../../eventkit/eventStore');
  const { backend, app } = world;
  const [host, fan] = await Promise.all([backend.person('saved_host'), backend.person('saving_fan')]);
  const [planned, putOff] = [localDay(Date.now() + DAY_MS), localDay(Date.now() + 3 * DAY_MS)];
  const event = await backend.insert('events', { author_id: host.id, title: 'Jazz', event_date: planned });
  await backend.insert('saved_events', { event_id: event, user_id: fan.id });
  await app.signIn(fan);
  let mode: 'visible' | 'hidden' = 'visible';
  const wrapper = ({ children }: PropsWithChildren) => <Activity mode={mode}>{children}</Activity>;
  const { result, rerender, unmount } = renderHook(
    () => useOwnEvents('saved', { userId: fan.id, refreshKey: 0, touchDowns: 0 }),
    { wrapper },
  );
  await waitUntil(() => result.current.state === 'ready');
  mode = 'hidden';
  rerender(undefined);
  await host.client.from('events').update({ event_date: putOff }).eq('id', event).throwOnError();
  mode = 'visible';
  rerender(undefined);
  await waitUntil(() => eventStore.event(event)?.event_date === putOff);
  unmount();
});

test("finds tonight's event below forty newer ones of a venue", async () => {
  const { usePersonProfile } = await import('../../people/person/usePersonProfile');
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
  const { result, unmount } = renderHook(() => usePersonProfile(venue.id), { wrapper });
  await waitUntil(() => result.current.events.total === 40);
  result.current.events.more();
  await waitUntil(() => result.current.events.rows.some(({ title }) => title === 'Night 0'));
  unmount();
});

test('keeps the new venue of an event when the feed reappears', async () => {
  const { useFeedList } = await import('../../feed/list/useFeedList');
  const { INITIAL_FILTER } = await import('../../feed/feedFilter');
  const { eventStore } = await import('../../eventkit/eventStore');
  const { readEvent } = await import('../../eventkit/eventReads');
  const { backend, app } = world;
  const [host, fan] = await Promise.all([backend.person('pier_host'), backend.person('comes_back')]);
  const night = { author_id: host.id, title: 'Mbaqanga', event_date: localDay(Date.now() + DAY_MS) };
  const event = await backend.insert('events', { ...night, venue_name: 'The Yard' });
  await app.signIn(fan);
  let mode: 'visible' | 'hidden' = 'visible';
  const wrapper = ({ children }: PropsWithChildren) => <Activity mode={mode}>{children}</Activity>;
  const options = {
    userId: fan.id,
    isReady: true,
    interests: [],
    refreshKey: 0,
    keepsPlace: () => false,
    now: Date.now(),
  };
  const { result, rerender, unmount } = renderHook(
    () => useFeedList({ ...options, filter: INITIAL_FILTER }),
    {
      wrapper,
    },
  );
  await waitUntil(() => result.current.events.length);
  const hooks = [];
  for (const change of [{ venue_name: 'The Pier' }, null]) {
    mode = 'hidden';
    rerender(undefined);
    if (change) await host.client.from('events').update(change).eq('id', event).throwOnError();
    if (change) await readEvent(event);
    mode = 'visible';
    rerender(undefined);
    await pause(1500); // the displayed data is cached for the next visit
    hooks.push(eventStore.event(event)?.venue_name);
  }
  expect(hooks).toEqual(['The Pier', 'The Pier']);
  unmount();
});

test('accepts a birthday that was added on another device', async () => {
  const { AuthProvider } = await import('../../shell/session/AuthProvider');
  const { useAuth } = await import('../../shell/session/useAuth');
  const { useAgeRefusal } = await import('../../eventkit/rsvp/useAgeRefusal');
  const { backend, app } = world;
  const fan = await backend.person('no_birthday');
  await backend.sql('update profiles set birth_date = null, birth_year = null where id = $1', [fan.id]);
  await app.signIn(fan);
  const night = { id: 'e1', age_restriction: 18 } as Event;
  const { result, unmount } = renderHook(
    () => ({ refusal: useAgeRefusal(night), again: useAuth().refreshProfile }),
    { wrapper: AuthProvider },
  );
  await waitUntil(() => result.current.refusal?.includes('Add your birthday'));
  await fan.client.from('profiles').update({ birth_date: '1990-05-01' }).eq('id', fan.id).throwOnError();
  await result.current.again();
  await waitUntil(() => !result.current.refusal);
  unmount();
});

test('clears the last check-in result when another guest is selected', async () => {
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
  await tapThrough('@first_guest > Check in');
  await expectVisible('@first_guest checked in!');
  await tapThrough('@second_guest');
  await expectHidden('@first_guest checked in!');
  unmount();
});

test('shows a hidden user as offline in the open chat list', async () => {
  const { isOnline } = await import('../../data/people/isOnline');
  const { useConversations } = await import('../../messages/chats/useConversations');
  const { backend, app } = world;
  const [me, friend] = await Promise.all([backend.person('lerato'), backend.person('in_danger')]);
  await backend.insert('messages', { sender_id: friend.id, recipient_id: me.id, body: 'I am off' });
  await friend.client.rpc('stay_online').throwOnError();
  await app.signIn(me);
  const { result, unmount } = renderHook(() => useConversations(me.id));
  const isSeen = () => isOnline(result.current.rows[0]?.partner, new Date());
  await waitUntil(isSeen);
  await app.listening();
  await friend.client.rpc('panic_disappear').throwOnError();
  await waitUntil(() => !isSeen());
  unmount();
});

test('syncs the waitlist position across devices and lost responses', async () => {
  const { AuthContext } = await import('../../shell/session/useAuth');
  const { useDeviceSync } = await import('../useDeviceSync');
  const { useEventSeats } = await import('../../event/seats/useEventSeats');
  const { saveRsvp } = await import('../../eventkit/rsvp/rsvpActions');
  const { RSVP_MESSAGES } = await import('../../eventkit/rsvp/rsvpOptions');
  const { eventStore } = await import('../../eventkit/eventStore');
  const { setWaitlistEntry } = await import('../../eventkit/rsvp/waitlist');
  const { readEvent } = await import('../../eventkit/eventReads');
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
      useDeviceSync();
      return useEventSeats(event_id, fan.id);
    },
    { wrapper },
  );
  const isIn = (tierId: string | null) =>
    waitUntil(() => !result.current.isReading && result.current.ownWaitlistKey === tierId);
  await isIn(null);
  await app.listening();

  const waitlistRow = { event_id, user_id: fan.id, tier_id: 'vip' };
  await fan.client.from('event_waitlist').insert(waitlistRow).throwOnError();
  const road = fan.client.channel(`own:${fan.id}`, { config: { private: true } });
  await new Promise((resolve) => road.subscribe(resolve));
  await road.send({ type: 'broadcast', event: 'deed', payload: { about: 'event marks', id: event_id } });
  await isIn('vip');

  expect(await setWaitlistEntry(event_id, fan.id, null)).toBe(true);
  await isIn(null);
  const quiet = muteConsoleErrors();
  dropResponses('/event_waitlist', 3, 1500);
  expect(await setWaitlistEntry(event_id, fan.id, 'vip')).toBe(false);
  quiet.mockRestore();
  // Wait until the optimistic change has been undone.
  await pause(1000);
  await isIn('vip');

  // Declining the event removes the waitlist entry, even if the user had declined before joining the
  // waitlist.
  for (let time = 0; time < 2; time++) {
    expect(await saveRsvp(eventStore.event(event_id)!, fan.id, 'not_going', RSVP_MESSAGES.onPage)).toBe(true);
    expect(await backend.sql('select from event_waitlist where event_id = $1', [event_id])).toEqual([]);
    await isIn(null);
    if (!time) await setWaitlistEntry(event_id, fan.id, 'vip');
  }
  unmount();
});

test('syncs reactions between event page and card', async () => {
  const { ThemeProvider } = await import('../../theme');
  const { default: EventReactions } = await import('../../event/feedback/EventReactions');
  const { eventStore } = await import('../../eventkit/eventStore');
  const { backend, app } = world;
  const [host, fan] = await Promise.all([backend.person('felt_host'), backend.person('feeling_fan')]);
  const id = await backend.insert('events', { author_id: host.id, title: 'Gqom' });
  await fan.client
    .rpc('upsert_event_reaction', { p_event_id: id, p_user_id: fan.id, p_key: 'rocket' })
    .throwOnError();
  await app.signIn(fan);
  const section = { event: { id }, userId: fan.id } as unknown as EventSlotProps;
  const { unmount } = render(<EventReactions {...section} />, { wrapper: ThemeProvider });
  for (const [name, reaction] of [
    ['Gem', 'gem'],
    ['Crown', 'crown'],
    ['Crown', 'gem'],
    // This reaction was given on the card. The page doesn't offer it.
    ['Gem', 'rocket'],
  ] as const) {
    await tapThrough(name);
    await waitUntil(() => eventStore.viewerStatus(id).userReaction === reaction);
  }
  unmount();
});
