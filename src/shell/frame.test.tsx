import { act, fireEvent, renderHook, screen } from '@testing-library/react-native';
import { BackHandler, View } from 'react-native';
import { setTeller } from '../core/tell';
import { backStack } from '../ui/overlay/backStack';
import { renderInApp } from '../ui/testing';
import { DoorHost } from './DoorHost';
import { closeDoor, hasDoor, openDoor, openDoors, setDoors } from './doors';
import { pingBackend } from './pingBackend';
import { TabBar } from './TabBar';
import { useBackButton } from './useBackButton';
import { useNavigation } from './useNavigation';
import { isTabSwipe, swipeStep } from './useTabSwipe';

test('the tab bar says which tab is current and how much is unread', async () => {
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
  ['a clear swipe to the right leads back', { dx: 60, dy: 5, vx: 0.1 }, true, -1],
  ['to the left leads on', { dx: -200, dy: 40, vx: -1 }, true, 1],
  ['a short, slow one leads nowhere', { dx: 40, dy: 0, vx: 0.1 }, true, 0],
  ['a short flick does', { dx: 40, dy: 0, vx: 0.5 }, true, -1],
  ['scrolling belongs to the content', { dx: 50, dy: 40, vx: 1 }, false, -1],
])('%s', (_, move, claimed, step) => {
  expect(isTabSwipe(move)).toBe(claimed);
  expect(swipeStep(move)).toBe(step);
});

test.each([
  [200, true],
  [400, true],
  [401, false],
  [503, false],
  [null, false],
])('a backend that answers %p is reachable: %p', async (status, reachable) => {
  const asked = jest
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () =>
      status ? new Response(null, { status }) : Promise.reject(new Error('no network')),
    );
  expect(await pingBackend('https://backend.example')).toBe(reachable);
  expect(asked).toHaveBeenCalledWith(
    'https://backend.example/rest/v1/',
    expect.objectContaining({ method: 'HEAD' }),
  );
  asked.mockClear();
  expect(await pingBackend('https://your-project-id.example')).toBe(true);
  expect(asked).not.toHaveBeenCalled();
  asked.mockRestore();
});

test('a reel that a link names is not hidden by what lies open', () => {
  const { result } = renderHook(() => useNavigation('feed'));
  const close = jest.fn();
  backStack.push(close);
  act(() => result.current.openLink({ to: 'reel', id: 'r9' }));
  expect(close).toHaveBeenCalled();
  expect(result.current).toMatchObject({ tab: 'reels', initialReelId: 'r9' });
});

const Profile = ({ userId }: { userId: string }) => <View testID={userId} />;
const Report = () => <View testID="report" />;

describe('doors', () => {
  afterEach(() => act(() => void openDoors.closeAll()));

  test('a sheet stands once, on top, and only while it is open', async () => {
    setDoors({ profile: async () => ({ default: Profile }), report: async () => ({ default: Report }) });
    await renderInApp(<DoorHost />);
    await act(async () => void openDoor('profile', { userId: 'lebo' }));
    await act(async () => void openDoor('report', { targetType: 'user', targetId: 'lebo' }));
    await act(async () => void openDoor('profile', { userId: 'mpho' }));
    expect(screen.queryByTestId('lebo')).toBeNull();
    expect(screen.getByTestId('mpho')).toBeTruthy();
    expect(openDoors.get().map(({ name }) => name)).toEqual(['report', 'profile']);
    act(() => closeDoor('profile'));
    expect(screen.queryByTestId('mpho')).toBeNull();
  });

  test('one that is not built stays shut; one whose code does not come says so, and may be tried again', async () => {
    const told = jest.fn();
    setTeller(told);
    const load = jest.fn().mockRejectedValueOnce(new Error('offline'));
    load.mockResolvedValue({ default: () => <View testID="came" /> });
    setDoors({ tutorials: load });
    expect(hasDoor('pathMap')).toBe(false);
    expect(openDoor('pathMap', {})).toBe(false);
    await act(async () => void openDoor('tutorials', {}));
    expect(told).toHaveBeenCalledWith(expect.stringContaining('could not be opened'), 'error');
    expect(openDoors.get()).toEqual([]);
    await act(async () => void openDoor('tutorials', {}));
    expect(openDoors.get()[0].Screen).toBeTruthy();
  });
});

test('the back button closes what is open, leads home, and leaves on a second press', () => {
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
  expect(result.current.tab).toBe('explore');
  back();
  expect(result.current.tab).toBe('feed');
  back();
  jest.advanceTimersByTime(2100);
  back();
  expect(exit).not.toHaveBeenCalled();
  back();
  expect(exit).toHaveBeenCalledTimes(1);
  jest.useRealTimers();
});
