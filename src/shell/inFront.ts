import { AppState } from 'react-native';
import { type Doors, openDoors } from './doors';

/** Whether the person looks at this conversation right now. */
export function isConversationInFront(partnerId: string | null) {
  const top = openDoors.get().at(-1);
  return (
    AppState.currentState !== 'background' &&
    top?.name === 'conversation' &&
    (top.props as Doors['conversation']).partner.id === partnerId
  );
}

/** Whenever something else comes in front: a page, a sheet, or another app. */
export function watchFront(listener: () => void) {
  const endDoors = openDoors.watch(listener);
  const app = AppState.addEventListener('change', listener);
  return () => {
    endDoors();
    app.remove();
  };
}
