import { type ToastType, tell } from '../../core/tell';
import { asksForBirthday, profileAge, WITHOUT_BIRTHDAY } from '../../data/people/age';
import { openDoor } from '../../shell/doors';
import { confirm } from '../../ui/overlay/ask';

export const openBirthday = () => openDoor('findMe', { field: 'birthday' });

/** Says why somebody is refused for their age, and leads to the birthday that is missing or wrong. */
export async function tellTooYoung(reason: string) {
  const isWrong = await confirm({
    title: 'There is an age limit',
    message: reason,
    action: 'Check my birthday',
    cancel: 'Close',
  });
  if (isWrong) openBirthday();
}

/** Shows why something was refused: as a question that leads to the birthday if that is missing, else as a toast. */
export function tellRefusal(reason: string, type: ToastType = 'error') {
  if (asksForBirthday(reason)) void tellTooYoung(reason);
  else tell(reason, type);
}

/** Hosts without an age can't be reached by their guests: asks for the birthday if it is missing. */
export async function askForMissingBirthday(host: Parameters<typeof profileAge>[0]) {
  if (!host || profileAge(host, new Date()) !== null) return;
  const isAdded = await confirm({
    title: 'Let your guests write to you',
    message: `Add your birthday: without it, ${WITHOUT_BIRTHDAY} Your year stays private.`,
    action: 'Add birthday',
    cancel: 'Later',
  });
  if (isAdded) openBirthday();
}
