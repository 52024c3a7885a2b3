import { testBackend } from '../core/backend/testing';

const own = testBackend();

const mockPick = jest.fn();
jest.mock('../device/files/pickMedia', () => ({ pickMedia: () => mockPick() }));
const mockStore = jest.fn();
jest.mock('../data/kit/storeMedia', () => ({
  ...jest.requireActual('../data/kit/storeMedia'),
  storeMedia: () => mockStore(),
}));

test("reads the viewer's status, rights and the people who are going", async () => {
  const { backend, app } = own;
  const { readViewerStatuses } = await import('../data/events/viewerStatus');
  const { EventRoles, invalidateEventRoleCache } = await import('../data/events/eventRoles');
  const { readGoingPeople } = await import('./goingPeople');
  const [host, lebo, shy] = [
    await backend.person('host'),
    await backend.person('lebo'),
    await backend.person('shy'),
  ];
  await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [shy.id]);
  const event_id = await backend.insert('events', {
    author_id: host.id,
    title: 'Street party',
    rsvp_tiers: JSON.stringify([{ id: 'table', name: 'Table', price: 350 }]),
  });
  const doEverything = async (user_id: string) => {
    await backend.insert('event_rsvps', { event_id, user_id, status: 'going', tier_id: 'table' });
    await backend.insert('event_vibes', { event_id, user_id });
    await backend.insert('live_checkins', { event_id, user_id });
    await backend.insert('event_reminders', { event_id, user_id, remind_at: new Date() });
    await backend.insert('follows', { follower_id: user_id, following_id: host.id });
  };
  await doEverything(shy.id);

  await app.signIn(lebo);
  const eventAndHost = { eventId: event_id, hostId: host.id };
  const emptyState = {
    rsvp: null,
    tier: null,
    isVibed: false,
    isSaved: false,
    isHere: false,
    hasReminder: false,
  };
  const unknown = { userReaction: null, crewCount: 0, performs: false, inTeam: false };
  expect(await readViewerStatuses([event_id], lebo.id)).toEqual([
    { ...eventAndHost, isFollowing: false, status: { ...emptyState, ...unknown } },
  ]);
  const [ghost] = (await readGoingPeople(event_id, 7)) ?? [];
  expect(ghost).toMatchObject({ identity_mode: 'ghost', avatar_url: null });
  expect(ghost.id).not.toBe(shy.id);
  expect(ghost.username).not.toBe('shy');

  await doEverything(lebo.id);
  const allActions = {
    rsvp: 'going',
    tier: 'table',
    isVibed: true,
    isSaved: false,
    isHere: true,
    hasReminder: true,
  };
  expect(await readViewerStatuses([event_id], lebo.id)).toEqual([
    { ...eventAndHost, isFollowing: true, status: { ...allActions, ...unknown } },
  ]);

  // The list starts with people the user follows; `crewCount` is their number.
  const friend = await backend.person('friend');
  await backend.insert('event_rsvps', { event_id, user_id: friend.id, status: 'going' });
  await backend.insert('follows', { follower_id: lebo.id, following_id: friend.id });
  expect((await readGoingPeople(event_id, 7))?.map(({ username }) => username).slice(0, 2)).toEqual([
    'friend',
    'lebo',
  ]);
  expect(await readGoingPeople(event_id, 1)).toMatchObject([{ username: 'friend' }]);
  const [{ status: marks }] = (await readViewerStatuses([event_id], lebo.id)) ?? [];
  expect(marks.crewCount).toBe(1);

  // A single failed request doesn't hide the team's tools.
  jest.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  expect(await EventRoles.read(event_id, lebo.id)).toBeNull();
  await backend.insert('event_roles', { event_id, user_id: lebo.id, role: 'co_host' });
  expect(EventRoles.getCached(event_id, lebo.id)).toBeNull();
  invalidateEventRoleCache(event_id);
  expect(EventRoles.getCached(event_id, lebo.id)).toBeUndefined();
  expect(await EventRoles.read(event_id, lebo.id)).toBe('co_host');
});

test('allows one like per user for a guest, under their own name', async () => {
  const { backend, app } = own;
  const { readPerformerHypes: readGuestHypes, setPerformerHype: setGuestHype } = await import(
    './performerHype'
  );
  const [host, zola, sam] = [
    await backend.person('host2'),
    await backend.person('zola'),
    await backend.person('sam'),
  ];
  const eventId = await backend.insert('events', { author_id: host.id, title: 'Cellar Jazz' });
  const dj = await backend.insert('event_guests', { event_id: eventId, guest_name: 'Mpho Selects' });
  const keys = await backend.insert('event_guests', { event_id: eventId, guest_name: 'Yusuf' });
  await backend.insert('event_guest_likes', { guest_id: dj, user_id: sam.id, event_id: eventId });

  await app.signIn(zola);
  expect(await setGuestHype(eventId, dj, zola.id, true)).toMatchObject({ isStored: true });
  expect(await setGuestHype(eventId, dj, zola.id, true)).toMatchObject({ isStored: true });
  expect(await setGuestHype(eventId, keys, sam.id, true)).toMatchObject({ isStored: false });
  const both = { [dj]: { count: 2, mine: true }, [keys]: { count: 0, mine: false } };
  expect(await readGuestHypes(eventId, zola.id)).toEqual(both);
  expect(await setGuestHype(eventId, dj, zola.id, false)).toMatchObject({ isStored: true });
  await app.removeSession();
  expect(await readGuestHypes(eventId, null)).toEqual({ ...both, [dj]: { count: 1, mine: false } });
});

test('touches down without a position if the device only knows a rough one', async () => {
  const { backend, app } = own;
  const { LocationService } = await import('../device/place/locationService');
  const { touchDown } = await import('./touchDown');
  const [host, guest] = [await backend.person('rooftop'), await backend.person('rough')];
  const [event] = await backend.sql(
    `insert into events (author_id, title, event_date, lat, lon) values ($1, 'Rooftop', app.today(), -26.2, 28.05)
     returning *, event_date::text`,
    [host.id],
  );
  await app.signIn(guest);
  const rough = { lat: -26.25, lon: 28.05 };
  jest.spyOn(LocationService, 'requestAndGet').mockResolvedValue(rough);
  jest.spyOn(LocationService, 'readExact').mockResolvedValue({ ...rough, offKm: 5 });
  const applyLocationPrivacy = (lat: number, lon: number) => ({ lat, lon });
  expect(await touchDown(event, guest.id, { identityMode: 'public', applyLocationPrivacy })).toBe(
    'unlocated',
  );
  const checkIns = await backend.sql('select lat, lon from live_checkins where event_id = $1', [event.id]);
  expect(checkIns).toEqual([{ lat: null, lon: null }]);
});

test("explains for every action why a corrected birthday doesn't count yet", async () => {
  const { backend, app } = own;
  const { ReactionManager: EventReactions } = await import('../data/events/reactionManager');
  const { VibeManager } = await import('../data/events/night/vibeManager');
  const { touchDown } = await import('./touchDown');
  const [host, guest] = [await backend.person('club'), await backend.person('typo')];
  const [event] = await backend.sql(
    `insert into events (author_id, title, event_date, age_restriction) values ($1, 'Club night', app.today(), 18)
     returning *, event_date::text`,
    [host.id],
  );
  for (const born of ['2011-05-05', '1991-05-05'])
    await backend.sql('update profiles set birth_date = $1 where id = $2', [born, guest.id]);
  await app.signIn(guest);
  const reason = 'this Yolv is 18+, and a changed birthday counts after 30 days';
  const person = { identityMode: 'public', applyLocationPrivacy: () => null };
  expect(await touchDown(event, guest.id, person)).toEqual({ refusal: `T${reason.slice(1)}.` });
  const raised = { message: `permission denied: ${reason}` };
  await expect(VibeManager.sendVibe(event.id, guest.id)).rejects.toMatchObject(raised);
  await expect(EventReactions.set(event.id, guest.id, 'fire')).rejects.toMatchObject(raised);
});

test('reuses the uploaded photo after the gallery has rejected it', async () => {
  const { backend, app } = own;
  const { addToGallery } = await import('./presence/addToGallery');
  const [host, guest] = [await backend.person('vineyard'), await backend.person('ageless')];
  const event_id = await backend.insert('events', {
    author_id: host.id,
    title: 'Tasting',
    age_restriction: 18,
  });
  await app.signIn(guest);
  mockPick.mockResolvedValueOnce([{ uri: 'file:///a.jpg', type: 'image' }]);
  mockStore.mockResolvedValue(guest.file('a.jpg'));
  expect(await addToGallery(event_id, guest.id)).toBe(false);
  await backend.sql(`update profiles set birth_date = '1991-05-05' where id = $1`, [guest.id]);
  expect(await addToGallery(event_id, guest.id)).toBe(true);
  expect(await backend.sql('select url from event_gallery where event_id = $1', [event_id])).toEqual([
    { url: guest.file('a.jpg') },
  ]);
});

test('holds back an uploaded photo until the switch to ghost mode is stored', async () => {
  const { backend, app } = own;
  const { addToGallery } = await import('./presence/addToGallery');
  const { pendingPrivacyChange } = await import('../core/store/pendingPrivacyChange');
  const { PanicMode } = await import('../data/people/panicMode');
  const { runSignOutHandlers } = await import('../core/store/userSession');
  const [host, guest, next] = await Promise.all(
    ['rooftop_host', 'dancer', 'next_dancer'].map((name) => backend.person(name)),
  );
  const event_id = await backend.insert('events', { author_id: host.id, title: 'Late Show' });
  const checkIns = () =>
    backend.sql('select identity_mode from event_gallery where event_id = $1', [event_id]);
  await app.signIn(guest);
  mockPick.mockResolvedValueOnce([{ uri: 'file:///b.jpg', type: 'image' }]);
  mockStore.mockImplementationOnce(async () => {
    await pendingPrivacyChange.begin(guest.id);
    return guest.file('b.jpg');
  });
  expect(await addToGallery(event_id, guest.id)).toBe(false);
  expect(await checkIns()).toEqual([]);
  expect(await PanicMode.disappear(guest.id)).toEqual({ ok: true });
  mockStore.mockResolvedValue(guest.file('b.jpg'));
  expect(await addToGallery(event_id, guest.id)).toBe(true);
  expect(await checkIns()).toEqual([{ identity_mode: 'ghost' }]);

  // The next user doesn't see the previous user's pending photo.
  mockPick.mockResolvedValueOnce([{ uri: 'file:///c.jpg', type: 'image' }]);
  mockStore.mockImplementationOnce(async () => {
    runSignOutHandlers();
    await app.signIn(next);
    return guest.file('c.jpg');
  });
  expect(await addToGallery(event_id, guest.id)).toBe(false);
  mockPick.mockResolvedValueOnce([]);
  mockStore.mockResolvedValue(next.file('c.jpg'));
  expect(await addToGallery(event_id, next.id)).toBe(false);
  expect(await checkIns()).toHaveLength(1);
});
