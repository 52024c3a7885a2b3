/*
 * Scans the member screens, except those at `/profile`, on a phone for accessibility errors and
 * expects an empty result object.
 */
import { findAccessibilityErrors } from './accessibility';
import { journey, PHONE } from './journey';
import { MEMBER_SCREENS } from './screens';

const app = journey('world');
const screens = Object.fromEntries(Object.entries(MEMBER_SCREENS).filter(([, { at }]) => at !== '/profile'));

test('has accessible screens: member', async () => {
  expect(await findAccessibilityErrors(app, 'member', screens, PHONE)).toEqual({});
}, 600_000);
