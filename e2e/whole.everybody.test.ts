/*
 * Checks the signed-out screens as a guest and the host screens as an organiser, both on a desktop
 * device.
 */
import { findAccessibilityErrors } from './accessibility';
import { DESKTOP, journey } from './journey';
import { HOST_SCREENS, SIGNED_OUT_SCREENS } from './screens';

const app = journey('world');

test.each([
  ['guest', SIGNED_OUT_SCREENS],
  ['organiser', HOST_SCREENS],
])(
  'has accessible screens: %s',
  async (role, screens) => {
    expect(await findAccessibilityErrors(app, role, screens, DESKTOP)).toEqual({});
  },
  600_000,
);
