import { addListener } from 'expo-quick-actions';
import { expo } from '../../../app.json';
import { renderInApp } from '../../ui/testing';
import { openScreen, openSignIn } from '../screens';
import { useHomeShortcuts } from './useHomeShortcuts';

const { ios } = require('../../../app.config')({ config: expo });
const types = Object.fromEntries(
  ios.infoPlist.UIApplicationShortcutItems.map((item: Record<string, string>) => [
    item.UIApplicationShortcutItemTitle,
    item.UIApplicationShortcutItemType,
  ]),
);

jest.mock('expo-quick-actions', () => ({ addListener: jest.fn(() => ({ remove() {} })) }));
jest.mock('../screens', () => ({
  ...jest.requireActual('../screens'),
  openScreen: jest.fn(),
  openSignIn: jest.fn(),
}));
let mockAuth: { user: { id: string } | null; loading: boolean };
jest.mock('../session/useAuth', () => ({ useAuth: () => mockAuth }));

const [choose] = (addListener as jest.Mock).mock.lastCall!;
const leadTo = jest.fn();
function Navigator() {
  useHomeShortcuts({ leadTo });
  return null;
}

beforeEach(() => jest.clearAllMocks());

test.each([
  ['Search Events', null, () => expect(leadTo).toHaveBeenCalledWith('explore')],
  ['Create Reel', { id: 'lebo' }, () => expect(openScreen).toHaveBeenCalledWith('newReel', {})],
  ['Create Reel', null, () => expect(openSignIn).toHaveBeenCalled()],
])('handles the shortcut "%s" once the session is known: %j', async (title, user, isThere) => {
  mockAuth = { user: null, loading: true };
  // The app is still locked.
  choose({ id: types[title] });
  const { rerender } = await renderInApp(<Navigator />);
  for (const way of [leadTo, openScreen, openSignIn]) expect(way).not.toHaveBeenCalled();
  mockAuth = { user, loading: false };
  await rerender(<Navigator />);
  isThere();
});
