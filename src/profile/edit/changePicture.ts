import { chooseFrom } from '../../ui/overlay/ask';
import { ownPictures } from './ownPictures';

const TITLES = { avatar: 'Profile picture', cover: 'Cover photo' };

/** Another face or cover, or none; the first one is picked without a question. */
export async function changePicture(kind: 'avatar' | 'cover', userId: string, hasOne: boolean) {
  const deed = hasOne
    ? await chooseFrom({
        title: TITLES[kind],
        items: [
          { key: 'pick', label: 'Choose photo', icon: 'image' },
          { key: 'remove', label: 'Remove photo', icon: 'trash-2', danger: true },
        ],
      })
    : 'pick';
  if (deed === 'pick') await ownPictures.pick(kind, userId);
  if (deed === 'remove') ownPictures.clear(kind, userId);
}
