import { showMenu } from '../../ui/overlay/prompts';
import { pictureOutbox } from './pictureOutbox';

const MENU_TITLES = { avatar: 'Profile picture', cover: 'Cover photo' };

/** Changes or removes the profile picture or cover. Opens the picker directly if there is none yet. */
export async function changePicture(kind: 'avatar' | 'cover', userId: string, hasImage: boolean) {
  const action = hasImage
    ? await showMenu({
        title: MENU_TITLES[kind],
        items: [
          { key: 'pick', label: 'Choose photo', icon: 'image' },
          { key: 'remove', label: 'Remove photo', icon: 'trash-2', danger: true },
        ],
      })
    : 'pick';
  if (action === 'pick') await pictureOutbox.pick(kind, userId);
  if (action === 'remove') pictureOutbox.clear(kind, userId);
}
