/*
 * Tests how ReelsScreen passes on the next button and the tap on a reel. The hooks for reels,
 * players and the session are mocked, and the mocked ReelItem renders nothing but keeps the active
 * item's props, so a test can call them directly.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import type { ReelItemProps } from './page/ReelItem';
import ReelsScreen from './ReelsScreen';

/**
 * Jest lifts the `jest.mock` calls above the imports and lets their factories use outer variables
 * only if the names start with "mock".
 */
const mockMove = jest.fn();
/**
 * One object fills all three places of the pool, so changing `isRunning` affects whichever player
 * the screen asks.
 */
const mockPlayer = { isRunning: true, isLoading: false, play: jest.fn() };
const mockReel = { id: 'r1', media_type: 'video', media_url: 'https://storage.example/r1.mp4' };
let mockShown: ReelItemProps;
jest.mock('react-native-safe-area-context', () => ({ useSafeAreaInsets: () => ({ top: 0 }) }));
jest.mock('../shell/session/useAuth', () => ({ useAuth: () => ({ user: null }) }));
jest.mock('../ui/media/usePlayers', () => ({ usePlayerPool: () => [mockPlayer, mockPlayer, mockPlayer] }));
jest.mock('./useReels', () => ({
  useReels: () => ({
    pages: { rows: [mockReel, { ...mockReel, id: 'r2' }], state: 'ready', change() {} },
    deckPosition: { index: 0, position: 0, move: mockMove },
    reel: mockReel,
    tab: 'foryou',
    hashtag: null,
  }),
}));
jest.mock('./page/ReelItem', () => ({
  ReelItem(props: ReelItemProps) {
    if (props.isActive) mockShown = props;
    return null;
  },
}));

const show = () =>
  render(
    <ReelsScreen
      tabActive
      initialReelId={null}
      onInitialReelHandled={() => {}}
      onExitToDrop={() => {}}
      onNavigateToEvent={() => {}}
    />,
  );

test('moves to the next reel when VoiceOver activates the button', async () => {
  // The button has to react to the accessibility action, not just to a press.
  await show();
  await act(async () => fireEvent(screen.getByLabelText('Next reel'), 'accessibilityTap'));
  expect(mockMove.mock.calls).toEqual([[1]]);
});

test('resumes an interrupted reel on tap, and pauses a playing one', async () => {
  await show();
  mockPlayer.isRunning = false;
  await act(async () => mockShown.onPause());
  // `play` ran once and the reel doesn't count as paused. The second tap leaves the count at 1 and
  // pauses.
  expect([mockPlayer.play.mock.calls.length, mockShown.isPaused]).toEqual([1, false]);
  mockPlayer.isRunning = true;
  await act(async () => mockShown.onPause());
  expect([mockPlayer.play.mock.calls.length, mockShown.isPaused]).toEqual([1, true]);
});
