/*
 * Checks which tab a newly opened sheet selects; each check mounts the hook again, because the
 * device's account is looked up only for the initial state.
 */
import { renderHook } from '@testing-library/react-native';
import { knownDevice } from './knownDevice';
import { useSignIn } from './useSignIn';

jest.mock('./useAuth', () => ({ useAuth: () => ({ user: null }) }));

test('opens with the sign-up until the device has an account', async () => {
  const firstTab = async (isNew?: boolean) =>
    (await renderHook(() => useSignIn(() => {}, { isNew }))).result.current.tab;
  expect(await firstTab()).toBe('signup');
  knownDevice.remember();
  expect(await firstTab()).toBe('signin');
  expect(await firstTab(true)).toBe('signup');
});
