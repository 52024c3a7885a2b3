import { openSignIn, openSignUp } from '../shell/doors';
import { eventStore } from './eventStore';

function reasonOf(eventId: string) {
  const title = eventStore.event(eventId)?.title;
  return title ? `For “${title}”. You come right back to it.` : undefined;
}

/** Asks a guest to sign in, and says for which event. */
export const signInFor = (eventId: string) => void openSignIn(reasonOf(eventId));
/** For what people make an account for. */
export const signUpFor = (eventId: string) =>
  void openSignUp(reasonOf(eventId), eventStore.event(eventId)?.age_restriction ?? undefined);
