import { act, fireEvent, screen } from '@testing-library/react-native';
import * as Authentication from 'expo-local-authentication';
import { useState } from 'react';
import { AppState, type AppStateStatus } from 'react-native';
import { Biometric } from '../../device/biometrics';
import { outing } from '../../device/outing';
import { confirm } from '../../ui/overlay/ask';
import { Text } from '../../ui/Text';
import { renderInApp } from '../../ui/testing';
import { openWallet } from '../openWallet';
import { AppLockGate } from './AppLockGate';

jest.mock('expo-local-authentication', () => ({
  AuthenticationType: { FINGERPRINT: 1, FACIAL_RECOGNITION: 2 },
  hasHardwareAsync: jest.fn(async () => true),
  isEnrolledAsync: jest.fn(async () => true),
  supportedAuthenticationTypesAsync: jest.fn(async () => [1]),
  authenticateAsync: jest.fn(),
}));
// Where pickers and prompts send the app to the background.
jest.mock('../../device/outing', () => jest.requireActual('../../device/outing.android'));

const prompt = Authentication.authenticateAsync as jest.Mock;
let change: (state: AppStateStatus) => void;

beforeEach(() => {
  jest.spyOn(AppState, 'addEventListener').mockImplementation((_event, listener) => {
    change = listener as typeof change;
    return { remove() {} };
  });
});
afterEach(() => jest.restoreAllMocks());

const open = () =>
  renderInApp(
    <AppLockGate whileLocked={<Text>Answers go out</Text>}>
      <Text>Tonight</Text>
    </AppLockGate>,
  );
const go = (...states: AppStateStatus[]) =>
  act(async () => {
    for (const state of states) change(state);
  });
const isOpen = () => screen.queryByText('Tonight') !== null;

test('shows nothing of the app before its owner is confirmed, however often that fails', async () => {
  await Biometric.setLockEnabled(true);
  let answer = (_: { success: boolean }) => {};
  prompt.mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  await open();
  expect(isOpen()).toBe(false);
  expect(screen.getByText('Unlock with Fingerprint to continue.')).toBeTruthy();
  expect(screen.getByText('Answers go out')).toBeTruthy();
  expect(screen.getByRole('button', { name: 'Verifying…' })).toBeDisabled();
  await act(async () => answer({ success: false }));
  expect(isOpen()).toBe(false);
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Unlock' })));
  await act(async () => answer({ success: true }));
  expect(isOpen()).toBe(true);
  expect(screen.queryByText('Answers go out')).toBeNull();
});

test('whoever left while the app opened is asked once they are back: from behind, a phone would never answer', async () => {
  await Biometric.setLockEnabled(true);
  prompt.mockClear();
  prompt.mockResolvedValue({ success: true });
  AppState.currentState = 'background';
  await open();
  expect(prompt).not.toHaveBeenCalled();
  expect(screen.getByRole('button', { name: 'Unlock' })).toBeEnabled();
  AppState.currentState = 'active';
  await go('active');
  expect(isOpen()).toBe(true);
  expect(prompt).toHaveBeenCalledTimes(1);
});

test('a double tap on the wallet asks once who it is', async () => {
  prompt.mockClear();
  prompt.mockResolvedValue({ success: false });
  await Promise.all([openWallet(), openWallet()]);
  expect(prompt).toHaveBeenCalledTimes(1);
  await openWallet();
  expect(prompt).toHaveBeenCalledTimes(2);
});

/** Like parts whose code comes later, it stays what it was first. */
const Part = ({ name }: { name: string }) => <Text>{useState(name)[0]}</Text>;

test('what runs behind the lock ends with it, and what the app does by itself begins', async () => {
  await Biometric.setLockEnabled(true);
  prompt.mockResolvedValue({ success: false });
  await renderInApp(
    <AppLockGate whileLocked={<Part name="Answers go out" />}>
      <Text>Tonight</Text>
      <Part name="Safety alerts" />
    </AppLockGate>,
  );
  const running = () => ['Answers go out', 'Safety alerts'].filter((name) => screen.queryByText(name));
  expect(running()).toEqual(['Answers go out']);
  prompt.mockResolvedValue({ success: true });
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Unlock' })));
  expect(running()).toEqual(['Safety alerts']);
  await go('background');
  expect(running()).toEqual(['Answers go out']);
});

test('a question that was left open is answered with no, not waiting behind the lock', async () => {
  await Biometric.setLockEnabled(false);
  await open();
  await Biometric.setLockEnabled(true);
  let answer: Promise<boolean> | undefined;
  await act(async () => {
    answer = confirm({ title: 'Delete it?', action: 'Delete' });
  });
  await go('background');
  expect(await answer).toBe(false);
});

describe('coming back', () => {
  let clock = Date.now();
  const away: AppStateStatus[] = ['background', 'active'];
  const picker = async () => {
    await outing(() => go(...away));
  };
  test.each<[string, boolean, () => Promise<void>, boolean]>([
    ['from another app', true, () => go(...away), false],
    ['from another app, without a lock', false, () => go(...away), true],
    ['from a glance at the notices', true, () => go('inactive', 'active'), true],
    ['from a picker', true, picker, true],
    [
      'from a share sheet, which answers before it covers the app',
      true,
      async () => {
        await outing(async () => {}, 1000);
        await go(...away);
      },
      true,
    ],
    [
      'from another app, after a picker',
      true,
      async () => {
        await picker();
        await go(...away);
      },
      false,
    ],
  ])('%s', async (_, locked, leave, staysOpen) => {
    clock += 60_000;
    jest.useFakeTimers({ advanceTimers: true, now: clock });
    await Biometric.setLockEnabled(locked);
    prompt.mockResolvedValue({ success: true });
    await open();
    expect(isOpen()).toBe(true);
    prompt.mockClear();
    await leave();
    expect(isOpen()).toBe(staysOpen);
    // The owner is asked again only after a tap.
    expect(prompt).not.toHaveBeenCalled();
    jest.useRealTimers();
  });
});
