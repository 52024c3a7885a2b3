import { AppState } from 'react-native';
import { type Doors, openDoors } from './doors';

/** What the person has before them right now, when it is this kind of page. */
function inFront<N extends keyof Doors>(name: N) {
  const top = AppState.currentState === 'background' ? null : openDoors.get().at(-1);
  return top?.name === name ? (top.props as Doors[N]) : null;
}

export const isConversationInFront = (partnerId: string | null) =>
  inFront('conversation')?.partner.id === (partnerId ?? '');

/** Where the list of conversations stands, which tells of new messages by itself. */
let chats: 'alone' | 'beside' | null = null;

/** For whoever draws the list; `isBeside` when an open conversation leaves it in view. Answers how to take it back. */
export function noteChats(isBeside: boolean) {
  chats = isBeside ? 'beside' : 'alone';
  return () => {
    chats = null;
  };
}

export const areChatsInFront = () =>
  AppState.currentState !== 'background' &&
  !!chats &&
  openDoors.get().every(({ name }) => chats === 'beside' && name === 'conversation');

export const isRoomInFront = (eventId: string) => inFront('eventChat')?.event.id === eventId;

export const isEventInFront = (eventId: string | null) => inFront('event')?.event.id === (eventId ?? '');

/** No page or sheet covers the current tab. */
export const isTabInFront = () => !openDoors.get().length;

/** Whenever something else comes in front: a page, a sheet, or another app. */
export function watchFront(listener: () => void) {
  const endDoors = openDoors.watch(listener);
  const app = AppState.addEventListener('change', listener);
  return () => {
    endDoors();
    app.remove();
  };
}
