import { findFaults } from './accessibility';
import { DESKTOP, journey } from './journey';
import { OF_GUESTS, OF_HOSTS } from './screens';

const app = journey('world');

test.each([
  ['guest', OF_GUESTS],
  ['organiser', OF_HOSTS],
])(
  'every screen can be read and used without seeing it: %s',
  async (role, screens) => {
    expect(await findFaults(app, role, screens, DESKTOP)).toEqual({});
  },
  600_000,
);
