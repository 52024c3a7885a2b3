import { act, fireEvent, renderHook, screen, waitFor } from '@testing-library/react-native';
import { useEffect, useState } from 'react';
import { AccessibilityInfo, BackHandler, Dimensions, View } from 'react-native';
import { backendClient, hasResponded } from '../core/backend/backendClient';
import { backendReconnected } from '../core/backend/connectionSignals';
import { callRead } from '../core/backend/requests';
import { setToastHandler } from '../core/toast';
import { useRead } from '../data/kit/useRead';
import { Button } from '../ui/Button';
import { backStack } from '../ui/overlay/backStack';
import { layers } from '../ui/overlay/layers';
import { pageHistory } from '../ui/overlay/pageHistory';
import { showConfirm } from '../ui/overlay/prompts';
import { Sheet } from '../ui/overlay/Sheet';
import { Suspendable } from '../ui/Suspendable';
import { renderInApp } from '../ui/testing';
import { createStillWantedCheck } from './createStillWantedCheck';
import { deadLink } from './links/deadLink';
import { OfflineBanner } from './OfflineBanner';
import { openWhenOnline } from './openWhenOnline';
import { pingBackend } from './pingBackend';
import { ScreenHost } from './ScreenHost';
import {
  closeScreen,
  openScreen,
  registerScreens,
  replaceTopScreen,
  type ScreenProps,
  screenStack,
} from './screens';
import { MessageBox } from './session/MessageBox';
import { clearUserData } from './session/signOut';
import { TabBar } from './TabBar';
import { useBackButton } from './useBackButton';
import { type Navigation, useNavigation } from './useNavigation';
import { isTabSwipe, swipeDirection } from './useTabSwipe';
import { useUrlSync } from './useUrlSync';

test('shows the current tab and unread counts', async () => {
  const onTabChange = jest.fn();
  const bar = (props: object) => <TabBar currentTab="feed" onTabChange={onTabChange} {...props} />;
  const { rerender } = await renderInApp(bar({ unreadCount: 1, unreadDMCount: 12 }));
  expect(screen.getByLabelText('Pings, 1 unread notification')).toBeTruthy();
  expect(screen.getByLabelText('Rezuva Vo, 12 unread messages')).toBeTruthy();
  expect(screen.getByText('9+')).toBeTruthy();
  expect(screen.getByRole('tab', { selected: true })).toHaveProp('accessibilityLabel', 'Vuv Uvod');
  fireEvent.press(screen.getByLabelText('Explore'));
  expect(onTabChange).toHaveBeenCalledWith('explore');

  rerender(bar({ currentTab: 'reels' }));
  expect(screen.queryByRole('tab', { selected: true })).toBeNull();
  expect(screen.queryByText('0')).toBeNull();
});

test.each([
  ['a small phone', 320, true],
  ['an enlarged browser page', 240, false],
])('shows tab labels on %s, %p wide: %p', async (_, width, isNamed) => {
  jest.spyOn(Dimensions, 'get').mockReturnValue({ width, height: 640, scale: 2, fontScale: 1 });
  await renderInApp(<TabBar currentTab="feed" onTabChange={jest.fn()} />);
  expect(screen.getByLabelText('Explore')).toBeTruthy();
  expect(!!screen.queryByText('Explore')).toBe(isNamed);
  jest.mocked(Dimensions.get).mockRestore();
});

test('announces form errors on iOS every time', async () => {
  const announce = jest.spyOn(AccessibilityInfo, 'announceForAccessibility').mockImplementation(() => {});
  const { rerender } = await renderInApp(<MessageBox error="" />);
  expect(announce).not.toHaveBeenCalled();
  for (const error of ['Wrong password.', '', 'Wrong password.']) rerender(<MessageBox error={error} />);
  expect(announce.mock.calls).toEqual([['Wrong password.'], ['Wrong password.']]);
});

test.each([
  ['clear swipe right opens the previous tab', { dx: 60, dy: 5, vx: 0.1 }, true, -1],
  ['swipe left opens the next tab', { dx: -200, dy: 40, vx: -1 }, true, 1],
  ['short, slow swipe does nothing', { dx: 40, dy: 0, vx: 0.1 }, true, 0],
  ['short flick changes the tab', { dx: 40, dy: 0, vx: 0.5 }, true, -1],
  ['diagonal drag scrolls the content', { dx: 50, dy: 40, vx: 1 }, false, -1],
])('tab swipe: %s', (_, move, claimed, step) => {
  expect(isTabSwipe(move)).toBe(claimed);
  expect(swipeDirection(move)).toBe(step);
});

test.each([
  [200, true],
  [400, true],
  // Supabase's response to the app's public key.
  [401, true],
  [403, true],
  [404, false],
  [503, false],
  [null, false],
])('pingBackend with status %p returns %p', async (status, reachable) => {
  const fetchSpy = jest
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () =>
      status ? new Response(null, { status }) : Promise.reject(new Error('no network')),
    );
  expect(await pingBackend('https://backend.example')).toBe(reachable);
  expect(fetchSpy).toHaveBeenCalledWith(
    'https://backend.example/rest/v1/',
    expect.objectContaining({ method: 'HEAD' }),
  );
  fetchSpy.mockClear();
  expect(await pingBackend('https://your-project-id.example')).toBe(true);
  expect(fetchSpy).not.toHaveBeenCalled();
  fetchSpy.mockRestore();
});

test('hides the offline banner once any request succeeds', async () => {
  jest.useFakeTimers();
  const fetches = jest.spyOn(globalThis, 'fetch').mockImplementation(async (_, init) => {
    if (init?.method === 'HEAD') throw new Error('too late');
    return new Response('[]', { status: 200 });
  });
  const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));
  await renderInApp(<OfflineBanner />);
  await pass(2500);
  expect(screen.getByText('No internet connection')).toBeTruthy();
  await pass(3000);
  expect(screen.getByText('No internet connection')).toBeTruthy();
  await act(async () => void (await backendClient.from('events').select('id')));
  await pass(1000);
  expect(screen.queryByText('No internet connection')).toBeNull();
  fetches.mockRestore();
  jest.useRealTimers();
});

test('repeats failed reads after a short disconnect', async () => {
  jest.useFakeTimers();
  const fetches = jest.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response('[]'));
  const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));
  await renderInApp(<OfflineBanner />);
  await pass(5000);
  fetches.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  const read = () => callRead('read', () => backendClient.from('events').select('id'));
  const { result } = renderHook(() => useRead('events', read));
  await pass(1000);
  expect(result.current.state).toBe('error');
  await pass(15_000);
  expect(result.current.state).toBe('ready');
  const since = Date.now();
  await pass(15_000);
  expect(hasResponded(since)).toBe(true);
  fetches.mockRestore();
  jest.useRealTimers();
});

test('closes open screens when a link opens a reel', () => {
  const { result } = renderHook(() => useNavigation('feed'));
  const close = jest.fn();
  backStack.push(close);
  act(() => result.current.openLink({ to: 'reel', id: 'r9' }));
  expect(close).toHaveBeenCalled();
  expect(result.current).toMatchObject({ tab: 'reels', initialReelId: 'r9' });
});

test.each([
  ['opens once despite repeated reconnects', 'profile', false, ['profile']],
  ['opens after the app is unlocked', 'profile', true, ['profile']],
  ['stays closed after a tab change', 'explore', false, []],
] as const)('a link that is opened offline %s', async (_, at, isLocked, opens) => {
  registerScreens({ profile: async () => ({ default: () => <View /> }) });
  const fetches = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  let isResting = false;
  const { result, rerender } = renderHook(
    () => {
      const navigation = useNavigation('feed');
      useUrlSync(navigation, () => {});
      return navigation;
    },
    { wrapper: ({ children }) => <Suspendable isSuspended={isResting}>{children}</Suspendable> },
  );
  const toastHandler = jest.fn();
  setToastHandler(toastHandler);
  const flicker = () => act(async () => backendReconnected.emit());
  await act(async () => result.current.openLink({ to: 'profile', username: 'lebo' }));
  await waitFor(() => expect(toastHandler).toHaveBeenCalledTimes(1));
  act(() => result.current.change(at));
  isResting = isLocked;
  rerender({});
  fetches.mockImplementation(async () => new Response('{"id":"l","username":"lebo"}', { status: 200 }));
  for (let flickers = 0; flickers < 5; flickers++) await flicker();
  await act(() => new Promise((resolve) => setTimeout(resolve, 100)));
  expect(screenStack.get().map(({ name }) => name)).toEqual(opens);
  act(() => void screenStack.closeAll());
  await flicker();
  expect(screenStack.get()).toEqual([]);
  fetches.mockRestore();
});

test('opens only the last offline link, unless the user moves on', async () => {
  const doors = ['profile', 'settings'].map((name) => [name, async () => ({ default: () => <View /> })]);
  registerScreens(Object.fromEntries(doors));
  const fetches = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  const { result } = renderHook(() => useNavigation('profile'));
  renderHook(() => useUrlSync(result.current, () => {}));
  const toastHandler = jest.fn();
  setToastHandler(toastHandler);
  const follow = async (username: string) => {
    toastHandler.mockClear();
    await act(async () => result.current.openLink({ to: 'profile', username }));
    await waitFor(() => expect(toastHandler).toHaveBeenCalledTimes(1));
  };
  const returnToApp = async (meanwhile = () => {}) => {
    fetches.mockImplementation(async (address, init) => {
      const [id] = /lebo|thandi/.exec(`${address} ${init?.body}`) ?? [];
      if (!id) throw new TypeError('Network request failed');
      meanwhile();
      await backendClient.from('events').select('id');
      return new Response(JSON.stringify({ id, username: id }));
    });
    await act(async () => backendReconnected.emit());
    await act(() => new Promise((resolve) => setTimeout(resolve, 100)));
  };
  for (const username of ['lebo', 'thandi']) await follow(username);
  await returnToApp();
  expect(screenStack.get()).toMatchObject([{ props: { userId: 'thandi' } }]);
  act(() => void screenStack.closeAll());
  fetches.mockRejectedValue(new TypeError('Network request failed'));
  await follow('lebo');
  await returnToApp(() => void openScreen('settings', {}));
  act(() => closeScreen('settings'));
  await returnToApp();
  expect(screenStack.get()).toEqual([]);
  fetches.mockRestore();
});

test.each([
  ['waits for it', () => {}, true],
  ['has gone to another tab', ({ change }) => change('chats'), false],
  ['has followed a notice to another tab', ({ leadTo }) => leadTo('notifications'), false],
  ['writes to somebody by now', () => void openScreen('conversation', { partner: { id: 'lebo' } }), false],
  [
    'has turned to the next chat of the list',
    () => void replaceTopScreen('conversation', { partner: { id: 'lebo' } }),
    false,
  ],
  ['has closed what it was tapped on', () => closeScreen('conversation'), false],
  ['has tapped another one since', () => void createStillWantedCheck(), false],
] as [string, (navigation: Navigation) => void, boolean][])(
  'a slow event opens only while wanted: the user %s',
  async (userAction, actMeanwhile, opens) => {
    const id = userAction.replaceAll(' ', '-');
    registerScreens(
      Object.fromEntries(['event', 'conversation'].map((name) => [name, async () => ({ default: View })])),
    );
    const pendingResponses: (() => void)[] = [];
    const fetches = jest.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
      if (!String(address).includes(id)) throw new TypeError('Network request failed');
      await new Promise<void>((respond) => pendingResponses.push(respond));
      return new Response(JSON.stringify({ id, title: 'Friday' }));
    });
    const { result } = renderHook(() => useNavigation('profile'));
    await act(async () => void openScreen('conversation', { partner: { id: 'thandi' } }));
    const opening = openWhenOnline({ to: 'event', id }, pageHistory.now().page);
    await waitFor(() => expect(pendingResponses).toHaveLength(1));
    // Another request fails meanwhile.
    await backendClient.from('profiles').select('id');
    await act(async () => actMeanwhile(result.current));
    pendingResponses[0]();
    await act(async () => expect(await opening).toBe(opens));
    expect(screenStack.get().some(({ name }) => name === 'event')).toBe(opens);
    act(() => void screenStack.closeAll());
    // The event doesn't open later, when the connection returns.
    await act(async () => backendReconnected.emit());
    expect(pendingResponses).toHaveLength(1);
    fetches.mockRestore();
  },
);

const Report = ({ targetId }: { targetId: string }) => <View testID={targetId} />;

/** A page as features build it: a sheet with an effect, and a second sheet of its own. */
function Person({ userId, onClose }: ScreenProps<'profile'>) {
  const [isQuestionOpen, setQuestionOpen] = useState(false);
  useEffect(() => {
    running.add(userId);
    return () => void running.delete(userId);
  }, [userId]);
  return (
    <Sheet kind="full" title={userId} onClose={onClose}>
      <Button label={`Ask ${userId}`} onPress={() => setQuestionOpen(true)} />
      <Sheet
        visible={isQuestionOpen}
        title={`Question to ${userId}`}
        onClose={() => setQuestionOpen(false)}
      />
    </Sheet>
  );
}
const running = new Set<string>();

describe('screenStack', () => {
  afterEach(() => act(() => void screenStack.closeAll()));

  test('opens a sheet only once, on top', async () => {
    registerScreens({
      report: async () => ({ default: Report }),
      tutorials: async () => ({ default: () => <View /> }),
    });
    await renderInApp(<ScreenHost />);
    await act(async () => void openScreen('report', { targetType: 'user', targetId: 'lebo' }));
    await act(async () => void openScreen('tutorials', {}));
    await act(async () => void openScreen('report', { targetType: 'user', targetId: 'mpho' }));
    expect(screen.queryByTestId('lebo')).toBeNull();
    expect(screen.getByTestId('mpho')).toBeTruthy();
    expect(screenStack.get().map(({ name }) => name)).toEqual(['tutorials', 'report']);
    act(() => closeScreen('report'));
    expect(screen.queryByTestId('mpho')).toBeNull();
  });

  test('stacks pages, suspends covered ones and restores them on back', async () => {
    const isTextShown = (title: string) => !!screen.queryByText(title);
    const back = async () => {
      await act(async () => void jest.advanceTimersByTime(400));
      await act(async () => void backStack.pop());
      await act(async () => void jest.advanceTimersByTime(400));
    };
    jest.useFakeTimers();
    registerScreens({ profile: async () => ({ default: Person }) });
    await renderInApp(<ScreenHost />);
    const open = (userId: string) => act(async () => void openScreen('profile', { userId }));
    await open('lebo');
    await act(async () => void fireEvent.press(screen.getByText('Ask lebo')));
    expect(isTextShown('Question to lebo')).toBe(true);
    await open('mpho');
    await open('mpho');
    await open('zola');
    expect([...running].sort()).toEqual(['mpho', 'zola']);
    await open('lebo');
    expect([...running].sort()).toEqual(['lebo', 'zola']);
    expect(backStack.size).toBe(5);

    await back();
    await back();
    expect([...running].sort()).toEqual(['lebo', 'mpho']);
    await back();
    expect(isTextShown('Question to lebo')).toBe(true);
    await back();
    expect([isTextShown('Question to lebo'), isTextShown('lebo')]).toEqual([false, true]);
    await back();
    expect([running.size, backStack.size, layers.get().length]).toEqual([0, 0, 0]);

    for (const userId of ['a', 'b', 'c', 'd']) await open(userId);
    await act(async () => backStack.closeAll());
    await act(async () => void jest.advanceTimersByTime(400));
    expect([running.size, backStack.size, layers.get().length]).toEqual([0, 0, 0]);
    jest.useRealTimers();
  });

  test('ignores missing screens and retries a failed load', async () => {
    const toastHandler = jest.fn();
    setToastHandler(toastHandler);
    const load = jest.fn().mockRejectedValueOnce(new Error('offline'));
    load.mockResolvedValue({ default: () => <View testID="came" /> });
    registerScreens({ tutorials: load });
    expect(openScreen('pathMap', {})).toBe(false);
    await act(async () => void openScreen('tutorials', {}));
    expect(toastHandler).toHaveBeenCalledWith(expect.stringContaining('could not be opened'), 'error');
    expect(screenStack.get()).toEqual([]);
    await act(async () => void openScreen('tutorials', {}));
    expect(screenStack.get()[0].Screen).toBeTruthy();
  });
});

test('cancels an open confirmation when the user signs out', async () => {
  const respond = showConfirm({ title: 'Delete account', action: 'Delete' });
  clearUserData('lebo');
  expect(await respond).toBe(false);
});

test('closes screens, returns home, then exits on back', () => {
  jest.useFakeTimers();
  const pressed: Parameters<typeof BackHandler.addEventListener>[1][] = [];
  jest.spyOn(BackHandler, 'addEventListener').mockImplementation((_, handler) => {
    pressed.push(handler);
    return { remove: () => {} };
  });
  const exit = jest.spyOn(BackHandler, 'exitApp').mockImplementation(() => {});
  const { result } = renderHook(() => {
    const navigation = useNavigation('explore');
    useBackButton(navigation);
    return navigation;
  });
  const back = () => act(() => void pressed.at(-1)!({ type: 'hardwareBackPress', timeStamp: 0 }));
  const close = jest.fn();
  backStack.push(close);
  back();
  expect(close).not.toHaveBeenCalled();
  jest.advanceTimersByTime(400);
  back();
  expect(close).toHaveBeenCalledTimes(1);
  deadLink.show('event');
  back();
  expect(deadLink.isShown()).toBe(false);
  expect(result.current.tab).toBe('explore');
  back();
  expect(result.current.tab).toBe('feed');
  // Simulates an event that was tapped and is still loading.
  const isAwaited = createStillWantedCheck();
  back();
  expect(isAwaited()).toBe(false);
  jest.advanceTimersByTime(2100);
  back();
  expect(exit).not.toHaveBeenCalled();
  back();
  expect(exit).toHaveBeenCalledTimes(1);
  jest.useRealTimers();
});
