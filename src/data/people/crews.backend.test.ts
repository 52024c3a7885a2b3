import { testBackend } from '../../core/backend/testing';

const world = testBackend();
const crews = () => world.backend.sql('select name from crews');

afterEach(() => jest.restoreAllMocks());

test('a crew whose answer was lost is there; without any answer nobody says that it is not', async () => {
  const { CrewManager } = await import('./crewManager');
  await world.app.signIn(await world.backend.person('thandi'));
  jest.spyOn(console, 'error').mockImplementation(() => {});
  const send = globalThis.fetch;
  let isCut = false;
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const answer = await send(input, init);
    if (isCut || String(input).includes('create_crew')) throw new TypeError('Failed to fetch');
    return answer;
  });
  expect(await CrewManager.createCrew({ name: 'Night Shift' })).toMatchObject({ name: 'Night Shift' });
  await expect(CrewManager.createCrew({ name: 'Red', color: 'url(x)' })).rejects.toThrow(
    'Could not create crew.',
  );
  isCut = true;
  await expect(CrewManager.createCrew({ name: 'Early Shift' })).rejects.toThrow(/^No connection\. Try again/);
  expect(await crews()).toEqual([{ name: 'Night Shift' }, { name: 'Early Shift' }]);
});
