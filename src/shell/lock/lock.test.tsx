import { act, fireEvent, render, screen } from '@testing-library/react-native';
import * as Authentication from 'expo-local-authentication';
import { useState } from 'react';
import { AppState, type AppStateStatus, ScrollView } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { Biometric } from '../../device/biometrics';
import { withSystemUi } from '../../device/systemUi';
import { useIsAppVisible } from '../../device/useIsAppVisible';
import { ThemeProvider } from '../../theme';
import { Button } from '../../ui/Button';
import { backStack } from '../../ui/overlay/backStack';
import { layers } from '../../ui/overlay/layers';
import { OverlayHost } from '../../ui/overlay/OverlayHost';
import { showConfirm } from '../../ui/overlay/prompts';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { PHONE_METRICS, renderInApp } from '../../ui/testing';
import { ToastProvider } from '../../ui/toast/ToastProvider';
import { useIsAppActive } from '../../ui/useIsAppActive';
import { openWallet } from '../openWallet';
import { AppLockGate } from './AppLockGate';

jest.mock('expo-local-authentication', () => ({
  AuthenticationType: { FINGERPRINT: 1, FACIAL_RECOGNITION: 2 },
  hasHardwareAsync: jest.fn(async () => true),
  isEnrolledAsync: jest.fn(async () => true),
  supportedAuthenticationTypesAsync: jest.fn(async () => [1]),
  authenticateAsync: jest.fn(),
}));
// Android: pickers and prompts send the app to the background.
jest.mock('../../device/systemUi', () => jest.requireActual('../../device/systemUi.android'));

const prompt = Authentication.authenticateAsync as jest.Mock;
const listeners = new Set<(state: AppStateStatus) => void>();

beforeEach(() => {
  listeners.clear();
  jest.spyOn(AppState, 'addEventListener').mockImplementation((_event, untypedListener) => {
    const listener = untypedListener as (state: AppStateStatus) => void;
    listeners.add(listener);
    return { remove: () => void listeners.delete(listener) };
  });
});
afterEach(() => jest.restoreAllMocks());

const open = () =>
  renderInApp(
    <AppLockGate lockedContent={<Text>Answers go out</Text>}>
      <Text>Tonight</Text>
    </AppLockGate>,
  );
const go = (...states: AppStateStatus[]) =>
  act(async () => {
    for (const state of states) for (const listener of [...listeners]) listener(state);
  });
type Drawn = ReturnType<typeof screen.toJSON> | string;
const textsIn = (node: Drawn): string[] => {
  if (typeof node === 'string') return [node];
  if (Array.isArray(node)) return node.flatMap(textsIn);
  return node ? [node.props.value, ...(node.children ?? []).flatMap(textsIn)] : [];
};
/** Counts the visible elements with this text. `screen.queryByText` also finds suspended ones. */
const shown = (text: string) => textsIn(screen.toJSON()).filter((shownText) => shownText === text).length;
const isOpen = () => shown('Tonight') > 0;

test('shows nothing of the app until the owner is confirmed', async () => {
  await Biometric.setLockEnabled(true);
  let respond = (_: { success: boolean }) => {};
  prompt.mockImplementation(() => new Promise((resolve) => (respond = resolve)));
  await open();
  expect(isOpen()).toBe(false);
  expect(screen.getByText('Unlock with Fingerprint to continue.')).toBeTruthy();
  expect(screen.getByText('Answers go out')).toBeTruthy();
  expect(screen.getByRole('button', { name: 'Verifying…' })).toBeDisabled();
  await act(async () => respond({ success: false }));
  expect(isOpen()).toBe(false);
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Unlock' })));
  await act(async () => respond({ success: true }));
  expect(isOpen()).toBe(true);
  expect(screen.queryByText('Answers go out')).toBeNull();
});

test('delays the biometric prompt if the app starts in the background', async () => {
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

test('shows one biometric prompt after a double tap on the wallet', async () => {
  prompt.mockClear();
  prompt.mockResolvedValue({ success: false });
  await Promise.all([openWallet(), openWallet()]);
  expect(prompt).toHaveBeenCalledTimes(1);
  await openWallet();
  expect(prompt).toHaveBeenCalledTimes(2);
});

/** Keeps its first name, like a lazy component that is never replaced. */
const Part = ({ name }: { name: string }) => <Text>{useState(name)[0]}</Text>;

test("replaces the lock screen's tasks by the app's after unlocking", async () => {
  await Biometric.setLockEnabled(true);
  prompt.mockResolvedValue({ success: false });
  await renderInApp(
    <AppLockGate lockedContent={<Part name="Answers go out" />}>
      <Text>Tonight</Text>
      <Part name="Safety alerts" />
    </AppLockGate>,
  );
  const running = () => ['Answers go out', 'Safety alerts'].filter(shown);
  expect(running()).toEqual(['Answers go out']);
  prompt.mockResolvedValue({ success: true });
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Unlock' })));
  expect(running()).toEqual(['Safety alerts']);
  await go('background');
  expect(running()).toEqual(['Answers go out']);
});

/** Uses the same hooks as the ticket scanner and the reels. */
const InFront = () => (
  <>
    {useIsAppVisible() && <Text>Scanning</Text>}
    {useIsAppActive() && <Text>Playing</Text>}
  </>
);

test('resumes camera and playback only after unlocking', async () => {
  await Biometric.setLockEnabled(true);
  prompt.mockResolvedValue({ success: true });
  await renderInApp(
    <AppLockGate>
      <InFront />
    </AppLockGate>,
  );
  await go('background');
  await go('active');
  expect(shown('Scanning') + shown('Playing')).toBe(0);
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Unlock' })));
  expect([shown('Scanning'), shown('Playing')]).toEqual([1, 1]);
});

/** A sheet for emergency calls. The call itself opens another app. */
function Help() {
  const [isOpen, setOpen] = useState(false);
  const [address, setAddress] = useState('');
  return (
    <>
      <Button label="Help" onPress={() => setOpen(true)} />
      <Sheet visible={isOpen} onClose={() => setOpen(false)} title="Call">
        <TextField label="Where are you?" value={address} onChangeText={setAddress} />
      </Sheet>
    </>
  );
}

test('restores open sheets and their input after unlocking', async () => {
  await Biometric.setLockEnabled(true);
  prompt.mockResolvedValue({ success: true });
  render(
    <SafeAreaProvider initialMetrics={PHONE_METRICS}>
      <ThemeProvider>
        <ToastProvider>
          <AppLockGate>
            <OverlayHost>
              <Help />
            </OverlayHost>
          </AppLockGate>
        </ToastProvider>
      </ThemeProvider>
    </SafeAreaProvider>,
  );
  await screen.findByText('Help');
  await act(async () => fireEvent.press(screen.getByText('Help')));
  await act(async () => fireEvent.changeText(screen.getByLabelText('Where are you?'), 'Long Street'));
  let isSure: Promise<boolean> | undefined;
  await act(async () => {
    isSure = showConfirm({ title: 'Send it?', action: 'Send' });
  });
  await screen.findByText('Send it?');
  const { scrollTo } = ScrollView.prototype;
  jest.mocked(scrollTo).mockClear();
  for (const _ of ['once', 'again']) {
    await go('background', 'active');
    expect(shown('Long Street')).toBe(0);
    await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Unlock' })));
    expect(shown('Long Street')).toBe(1);
  }
  expect(scrollTo).not.toHaveBeenCalled();
  await act(async () => fireEvent.press(screen.getByText('Send')));
  expect(await isSure).toBe(true);
  expect(backStack.size).toBe(1);
  await act(async () => fireEvent.press(screen.getByLabelText('Close')));
  expect(backStack.size).toBe(0);
  expect(layers.get().filter(({ leaving }) => !leaving)).toEqual([]);
});

describe('returning to the app', () => {
  let clock = Date.now();
  const away: AppStateStatus[] = ['background', 'active'];
  const picker = async () => {
    await withSystemUi(() => go(...away));
  };
  test.each<[string, boolean, () => Promise<void>, boolean]>([
    ['locks after using another app', true, () => go(...away), false],
    ['stays open without a lock', false, () => go(...away), true],
    ['stays open after viewing notifications', true, () => go('inactive', 'active'), true],
    ['stays open after a picker', true, picker, true],
    [
      'stays open after a share sheet',
      true,
      async () => {
        await withSystemUi(async () => {}, 1000);
        await go(...away);
      },
      true,
    ],
    [
      'locks after a picker and another app',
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
    // The next prompt appears only after a tap.
    expect(prompt).not.toHaveBeenCalled();
    jest.useRealTimers();
  });
});
