import { AppState } from 'react-native';
import { type ScreenParams, screenStack } from './screens';

/** What the person has before them right now, when it is this kind of page. */
function topScreenProps<N extends keyof ScreenParams>(name: N) {
  const top = AppState.currentState === 'background' ? null : screenStack.get().at(-1);
  return top?.name === name ? (top.props as ScreenParams[N]) : null;
}

export const isViewingConversation = (partnerId: string | null) =>
  topScreenProps('conversation')?.partner.id === (partnerId ?? '');

/** Where the list of conversations stands, which tells of new messages by itself. */
let chats: 'alone' | 'beside' | null = null;

/** For whoever draws the list; `isBeside` when an open conversation leaves it in view. Answers how to take it back. */
export function markChatsVisible(isTwoPane: boolean) {
  chats = isTwoPane ? 'beside' : 'alone';
  return () => {
    chats = null;
  };
}

export const isViewingChats = () =>
  AppState.currentState !== 'background' &&
  !!chats &&
  screenStack.get().every(({ name }) => chats === 'beside' && name === 'conversation');

export const isViewingEventChat = (eventId: string) => topScreenProps('eventChat')?.event.id === eventId;

export const isViewingEvent = (eventId: string | null) =>
  topScreenProps('event')?.event.id === (eventId ?? '');

/** No page or sheet covers the current tab. */
export const isViewingTab = () => !screenStack.get().length;

/** Whenever something else comes in front: a page, a sheet, or another app. */
export function watchVisibleScreen(listener: () => void) {
  const unwatchScreens = screenStack.watch(listener);
  const appStateListener = AppState.addEventListener('change', listener);
  return () => {
    unwatchScreens();
    appStateListener.remove();
  };
}
