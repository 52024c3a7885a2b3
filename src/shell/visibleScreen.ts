import { AppState } from 'react-native';
import { type ScreenParams, screenStack } from './screens';

/** Returns the params of the visible screen if it has this name. */
function topScreenProps<N extends keyof ScreenParams>(name: N) {
  const top = AppState.currentState === 'background' ? null : screenStack.get().at(-1);
  return top?.name === name ? (top.props as ScreenParams[N]) : null;
}

export const isViewingConversation = (partnerId: string | null) =>
  topScreenProps('conversation')?.partner.id === (partnerId ?? '');

/**
 * Layout of the visible conversation list; null if it is hidden. The list shows new messages itself, also
 * beside an open conversation.
 */
let chatListLayout: 'singlePane' | 'twoPane' | null = null;

/**
 * Called by the conversation list while it is visible. `isTwoPane`: an open conversation doesn't cover it.
 * Returns a cleanup function.
 */
export function markChatsVisible(isTwoPane: boolean) {
  chatListLayout = isTwoPane ? 'twoPane' : 'singlePane';
  return () => {
    chatListLayout = null;
  };
}

export const isViewingChats = () =>
  AppState.currentState !== 'background' &&
  !!chatListLayout &&
  screenStack.get().every(({ name }) => chatListLayout === 'twoPane' && name === 'conversation');

export const isViewingEventChat = (eventId: string) => topScreenProps('eventChat')?.event.id === eventId;

export const isViewingEvent = (eventId: string | null) =>
  topScreenProps('event')?.event.id === (eventId ?? '');

/** Returns whether no page or sheet covers the current tab. */
export const isViewingTab = () => !screenStack.get().length;

/**
 * Calls the listener when a screen opens or closes, and when the app enters or leaves the foreground. Returns
 * an unsubscribe function.
 */
export function watchVisibleScreen(listener: () => void) {
  const unwatchScreens = screenStack.watch(listener);
  const appStateListener = AppState.addEventListener('change', listener);
  return () => {
    unwatchScreens();
    appStateListener.remove();
  };
}
