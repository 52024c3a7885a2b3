import { showToast, type ToastType } from '../../core/toast';
import { isBirthdayRefusal, NO_BIRTHDAY_EFFECT, profileAge } from '../../data/people/age';
import { openBirthday } from '../../shell/screens';
import { showConfirm } from '../../ui/overlay/prompts';

/** Explains the age limit and offers to add or correct the birthday. */
export async function showAgeLimitPrompt(reason: string) {
  const isBirthdayWrong = await showConfirm({
    title: 'There is an age limit',
    message: reason,
    action: 'Check my birthday',
    cancel: 'Close',
  });
  if (isBirthdayWrong) openBirthday();
}

/** Shows why a request was refused: as a prompt if the birthday is missing, else as a toast. */
export function showRsvpRefusal(reason: string, type: ToastType = 'error') {
  if (isBirthdayRefusal(reason)) void showAgeLimitPrompt(reason);
  else showToast(reason, type);
}

/** Asks organisers for a missing birthday: without a known age, their guests can't message them. */
export async function promptForMissingBirthday(host: Parameters<typeof profileAge>[0]) {
  if (!host || profileAge(host, new Date()) !== null) return;
  const isAdded = await showConfirm({
    title: 'Let your guests write to you',
    message: `Add your birthday: without it, ${NO_BIRTHDAY_EFFECT} Your year stays private.`,
    action: 'Add birthday',
    cancel: 'Later',
  });
  if (isAdded) openBirthday();
}
