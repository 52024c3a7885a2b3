import { findAccessibilityErrors } from './accessibility';
import { DESKTOP, journey } from './journey';
import { GUEST_SCREENS, HOST_SCREENS } from './screens';

const app = journey('world');

test.each([
  ['guest', GUEST_SCREENS],
  ['organiser', HOST_SCREENS],
])(
  'has accessible screens: %s',
  async (role, screens) => {
    expect(await findAccessibilityErrors(app, role, screens, DESKTOP)).toEqual({});
  },
  600_000,
);
