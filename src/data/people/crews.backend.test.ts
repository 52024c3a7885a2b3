import { testBackend } from '../../core/backend/testing';

const world = testBackend();
const crews = () => world.backend.sql('select name from crews');

afterEach(() => jest.restoreAllMocks());

test('finds a crew that was created despite a lost response', async () => {
  const { CrewManager } = await import('./crewManager');
  await world.app.signIn(await world.backend.person('thandi'));
  jest.spyOn(console, 'error').mockImplementation(() => {});
  const send = globalThis.fetch;
  let isCut = false;
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const response = await send(input, init);
    if (isCut || String(input).includes('create_crew')) throw new TypeError('Failed to fetch');
    return response;
  });
  expect(await CrewManager.createCrew({ name: 'Night Shift' })).toMatchObject({ name: 'Night Shift' });
  await expect(CrewManager.createCrew({ name: 'Red', color: 'url(x)' })).rejects.toThrow(
    'Could not create crew.',
  );
  isCut = true;
  await expect(CrewManager.createCrew({ name: 'Early Shift' })).rejects.toThrow(/^No connection\. Try again/);
  expect(await crews()).toEqual([{ name: 'Night Shift' }, { name: 'Early Shift' }]);
});

test('shows blocked members to the owner, who can remove them', async () => {
  const { CrewManager } = await import('./crewManager');
  const { BlockManager } = await import('./blockManager');
  const [owner, pest] = await Promise.all(['calm', 'loud'].map((name) => world.backend.person(name)));
  await world.app.signIn(owner);
  const { id: crew_id } = await CrewManager.createCrew({ name: 'Book Club' });
  await world.backend.insert('crew_members', { crew_id, user_id: pest.id });
  await BlockManager.block(owner.id, pest.id);
  const names = async () => (await CrewManager.getMembers(crew_id))?.map(({ username }) => username);
  expect(await names()).toEqual(['calm', 'loud']);
  await CrewManager.leaveCrew(crew_id, pest.id);
  expect(await names()).toEqual(['calm']);
});
