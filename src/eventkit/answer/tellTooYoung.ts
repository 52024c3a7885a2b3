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
