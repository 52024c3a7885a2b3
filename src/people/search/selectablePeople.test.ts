import type { Person } from '../../shell/screens';
import { selectablePeople } from './selectablePeople';

const people = (...names: string[]) =>
  names.map((name) => ({ id: name, username: name, avatar_url: null }) as Person);
const followed = { people: people('lindi', 'sam'), ids: new Set(['lindi', 'sam', 'lisa']) };

test.each([
  ['without a name whom one follows', '', people('lizo'), ['lindi', 'sam']],
  [
    'followed ones first, also those of long ago',
    'LI',
    people('lizo', 'lindi', 'lisa'),
    ['lindi', 'lisa', 'lizo'],
  ],
  ['nobody of an earlier search', 'liz', people('lizo', 'lisa'), ['lizo']],
])('lists selectable people: %s', (_, name, results, ids) =>
  expect(selectablePeople(name, followed, results).map(({ id }) => id)).toEqual(ids),
);
