import type { Person } from '../../shell/screens';
import { selectablePeople } from './selectablePeople';

const people = (...names: string[]) =>
  names.map((name) => ({ id: name, username: name, avatar_url: null }) as Person);
const followed = { people: people('lindi', 'sam'), ids: new Set(['lindi', 'sam', 'lisa']) };

test.each([
  ['followed users without a search', '', people('lizo'), ['lindi', 'sam']],
  ['followed users first', 'LI', people('lizo', 'lindi', 'lisa'), ['lindi', 'lisa', 'lizo']],
  ['no results of an earlier search', 'liz', people('lizo', 'lisa'), ['lizo']],
])('lists selectable people: %s', (_, name, results, ids) =>
  expect(selectablePeople(name, followed, results).map(({ id }) => id)).toEqual(ids),
);
