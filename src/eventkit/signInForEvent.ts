import { openSignIn, openSignUp } from '../shell/screens';
import { eventStore } from './eventStore';

function signInReasonOf(eventId: string) {
  const title = eventStore.event(eventId)?.title;
  return title ? `For “${title}”. You come right back to it.` : undefined;
}

/** Opens the sign-in and names the event as the reason. */
export const openSignInForEvent = (eventId: string) => void openSignIn(signInReasonOf(eventId));
/** Opens the sign-up, for actions that new users are likely to want. */
export const openSignUpForEvent = (eventId: string) =>
  void openSignUp(signInReasonOf(eventId), eventStore.event(eventId)?.age_restriction ?? undefined);
