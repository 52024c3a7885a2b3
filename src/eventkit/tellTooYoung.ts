import { openDoor } from '../shell/doors';
import { confirm } from '../ui/overlay/ask';

export const openBirthday = () => openDoor('findMe', { field: 'birthday' });

/** Says why somebody is refused for their age, and leads to the birthday that may be wrong. */
export async function tellTooYoung(reason: string) {
  const isWrong = await confirm({
    title: 'Not old enough',
    message: reason,
    action: 'Check my birthday',
    cancel: 'Close',
  });
  if (isWrong) openBirthday();
}
