import { testBackend } from '../../core/backend/testing';
import { newId } from '../../core/text/ids';

const world = testBackend();
beforeEach(() => jest.spyOn(console, 'error').mockImplementation(() => {}));

let nights = 0;
async function festival() {
  const night = nights++;
  const { backend, app } = world;
  const [host, helper] = await Promise.all([
    backend.person(`host${night}`),
    backend.person(`helper${night}`),
  ]);
  const id = await backend.insert('events', { author_id: host.id, title: 'Fields', category: 'festival' });
  await app.signIn(host);
  return { id, category: 'festival', categories: [], helper };
}

test('reads the other lists of a programme when one fails', async () => {
  const { fetchEventManagementData, LineupManager, StageManager } = await import('./programme');
  const event = await festival();
  await StageManager.create(event.id, { name: 'Main' });
  const acts = await Promise.all(['a', 'b', 'c'].map((name) => LineupManager.create(event.id, { name })));
  await LineupManager.reorder([2, 0, 1].map((at) => acts[at].id));
  await world.backend.sql('revoke select on event_stages from authenticated');
  const read = await fetchEventManagementData(event);
  await world.backend.sql('grant select on event_stages to authenticated');
  expect(Object.keys(read)).toEqual(['lineup', 'stages', 'setlist', 'vendors', 'updates']);
  expect(read.lineup?.map(({ name }) => name)).toEqual(['c', 'a', 'b']);
  expect([read.stages, read.setlist]).toEqual([undefined, []]);
});

test('stores an act once with its latest fields', async () => {
  const { LineupManager } = await import('./programme');
  const { JudgeScoreManager } = await import('./night/contest');
  const { id: event } = await festival();
  const id = newId();
  for (const name of ['Brenda', 'Brenda F']) await LineupManager.create(event, { id, name });
  for (const score of [7, 7.5]) await JudgeScoreManager.submit(event, { id, score });
  expect(await LineupManager.list(event)).toMatchObject([{ id, name: 'Brenda F' }]);
  expect(await JudgeScoreManager.list(event)).toMatchObject([{ id, score: 7.5 }]);

  // A team removed by a co-host must not get new scores.
  await expect(JudgeScoreManager.submit(event, { participant_id: newId(), score: 7 })).rejects.toThrow(
    'This was removed',
  );
});

test('rejects former team members and keeps an unreadable menu', async () => {
  const { VendorManager } = await import('./programme');
  const { id: event, helper } = await festival();
  const { backend, app } = world;
  const stall = await VendorManager.create(event, { name: 'Kota' });
  const kota = await VendorManager.addMenuItem(stall.id, { name: 'Kota', price: 35 });
  await VendorManager.toggleMenuItemAvailability(stall.id, kota.id);
  expect((await VendorManager.list(event))?.[0].menu_items).toEqual([{ ...kota, available: false }]);

  const role = await backend.insert('event_roles', { event_id: event, user_id: helper.id, role: 'co_host' });
  await app.signIn(helper);
  await VendorManager.update(stall.id, { name: 'Big Kota' });
  await backend.sql('delete from event_roles where id = $1', [role]);
  const rejection = 'This was removed, or you no longer run this event.';
  await expect(VendorManager.update(stall.id, { name: 'Mine' })).rejects.toThrow(rejection);
  await expect(VendorManager.create(event, { name: 'Mine' })).rejects.toThrow(rejection);
  await expect(VendorManager.delete(stall.id)).rejects.toThrow(rejection);
  await expect(VendorManager.addMenuItem(stall.id, { name: 'Mine' })).rejects.toThrow(rejection);
  const fetchMock = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('fetch failed'));
  await expect(VendorManager.addMenuItem(stall.id, { name: 'Chips' })).rejects.toThrow('No connection');
  fetchMock.mockRestore();
  expect(await VendorManager.list(event)).toMatchObject([
    { name: 'Big Kota', menu_items: [{ name: 'Kota' }] },
  ]);
});
