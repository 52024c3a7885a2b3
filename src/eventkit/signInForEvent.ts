import { openSignIn, openSignUp } from '../shell/screens';
import { eventStore } from './eventStore';

function signInReasonOf(eventId: string) {
  const title = eventStore.event(eventId)?.title;
  return title ? `For “${title}”. You come right back to it.` : undefined;
}

/** Asks a guest to sign in, and says for which event. */
export const openSignInForEvent = (eventId: string) => void openSignIn(signInReasonOf(eventId));
/** For what people make an account for. */
export const openSignUpForEvent = (eventId: string) =>
  void openSignUp(signInReasonOf(eventId), eventStore.event(eventId)?.age_restriction ?? undefined);
