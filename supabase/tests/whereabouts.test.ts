import { startBackend, type TestBackend } from '../../server/testing';

/** What allowed calls add up to: nobody finds out where somebody lives, goes or was, and nobody finds who hides. */

type Person = Awaited<ReturnType<TestBackend['person']>>;

let backend: TestBackend;

const person = (name: string, data = {}) => backend.person(name, data);
const people = (...names: string[]) => Promise.all(names.map((name) => person(name)));
const change = (who: Person, values: Record<string, unknown>) =>
  who.client.from('profiles').update(values).eq('id', who.id).throwOnError();
const done = async (call: PromiseLike<{ data: any; error: any }>) => {
  const { data, error } = await call;
  if (error) throw new Error(error.message);
  return data;
};

beforeAll(async () => {
  backend = await startBackend();
}, 60_000);
afterAll(() => backend?.stop());

describe('positions', () => {
  const around = (who: Person, u_lat: number, u_lon: number, radius_km = 5) =>
    who.client.rpc('get_safe_nearby_ravazu', { u_lat, u_lon, radius_km });

  test('are told by fields of some 5 km, from wherever one asks', async () => {
    const [me, near, far] = await people('walker', 'near_one', 'far_one');
    const active = { is_online: true };
    await change(near, { lat: -29.851, lon: 31.02, ...active });
    await change(far, { lat: -29.94, lon: 31.02, ...active });
    const seen = async (lat: number, lon: number, radius?: number) =>
      (await done(around(me, lat, lon, radius))).map((row: any) => [row.username, row.distance_km]);
    const answers = new Set<string>();
    // All over one field, by any radius up to the smallest that there is.
    for (const lat of [-29.874, -29.85, -29.8261])
      for (const lon of [30.976, 31.02, 31.0249])
        for (const radius of [0.1, 5]) answers.add(JSON.stringify(await seen(lat, lon, radius)));
    expect([...answers]).toEqual(['[["near_one",5]]']);
    expect(await seen(-29.85, 31, 20)).toEqual([
      ['near_one', 5],
      ['far_one', 15],
    ]);
    expect((await done(around(me, -29.85, 31)))[0]).not.toHaveProperty('lat');

    // Two people of one field are found together, however the circle is laid: else its edge would locate them.
    await change(far, { lat: -29.829, lon: 30.981 });
    const edge = (359.999 * Math.cos((29.85 * Math.PI) / 180) - 0.05) * 111;
    for (const circle of [
      [-29.85, 31.02 - 360, edge],
      [-29.85 - 360, 31.02, 359.95 * 111],
    ] as const)
      expect(await seen(...circle)).toHaveLength(2);
  });

  test('of somebody who has not been seen for a day are told no more', async () => {
    const [me, regular] = await people('neighbour', 'traveller');
    await change(regular, { lat: -28, lon: 25, is_online: true });
    const found = async () => (await done(around(me, -28, 25))).length;
    expect(await found()).toBe(1);
    await backend.sql(
      `update profiles set is_online = false, last_active_at = now() - interval '25 hours' where id = $1`,
      [regular.id],
    );
    expect(await found()).toBe(0);
  });

  test('nobody looks over a whole city: around ten places a day, each as often as one likes', async () => {
    const me = await person('mapper');
    const street = (at: number) => around(me, -26 + at * 0.05, 28);
    // Sent at once, as an attacker would.
    const answers = await Promise.all(Array.from({ length: 30 }, (_, at) => street(at)));
    expect(answers.filter(({ error }) => !error)).toHaveLength(10);
    expect(answers.find(({ error }) => error)!.error?.message).toBe(
      'permission denied: people are found around ten places a day',
    );
    const known = answers.findIndex(({ error }) => !error);
    expect((await street(known)).error).toBeNull();
    await backend.sql(`update app.questions set since = since - interval '1 day' where user_id = $1`, [
      me.id,
    ]);
    expect((await street(99)).error).toBeNull();
    expect(
      (await backend.guest().rpc('get_safe_nearby_ravazu', { u_lat: 0, u_lon: 0, radius_km: 5 })).error,
    ).toBeTruthy();
  });
});
