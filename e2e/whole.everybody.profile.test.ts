/*
 * Checks the `OF_MEMBERS` screens located at `/profile` on a phone, signed in as a member, and
 * expects no faults.
 */
import { findFaults } from './accessibility';
import { journey, PHONE } from './journey';
import { OF_MEMBERS } from './screens';

const app = journey('world');
const screens = Object.fromEntries(Object.entries(OF_MEMBERS).filter(([, { at }]) => at === '/profile'));

test('every screen can be read and used without seeing it: member, own profile', async () => {
  expect(await findFaults(app, 'member', screens, PHONE)).toEqual({});
}, 600_000);
