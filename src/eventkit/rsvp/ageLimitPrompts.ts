import { showToast, type ToastType } from '../../core/toast';
import { isBirthdayRefusal, NO_BIRTHDAY_EFFECT, profileAge } from '../../data/people/age';
import { openScreen } from '../../shell/screens';
import { showConfirm } from '../../ui/overlay/prompts';

export const openBirthdayField = () => openScreen('findMe', { field: 'birthday' });

/** Says why somebody is refused for their age, and leads to the birthday that is missing or wrong. */
export async function showAgeLimitPrompt(reason: string) {
  const isWrong = await showConfirm({
    title: 'There is an age limit',
    message: reason,
    action: 'Check my birthday',
    cancel: 'Close',
  });
  if (isWrong) openBirthdayField();
}

/** Shows why something was refused: as a question that leads to the birthday if that is missing, else as a toast. */
export function showRsvpRefusal(reason: string, type: ToastType = 'error') {
  if (isBirthdayRefusal(reason)) void showAgeLimitPrompt(reason);
  else showToast(reason, type);
}

/** Hosts without an age can't be reached by their guests: asks for the birthday if it is missing. */
export async function promptForMissingBirthday(host: Parameters<typeof profileAge>[0]) {
  if (!host || profileAge(host, new Date()) !== null) return;
  const isAdded = await showConfirm({
    title: 'Let your guests write to you',
    message: `Add your birthday: without it, ${NO_BIRTHDAY_EFFECT} Your year stays private.`,
    action: 'Add birthday',
    cancel: 'Later',
  });
  if (isAdded) openBirthdayField();
}
