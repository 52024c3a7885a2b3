import { tell } from '../../core/tell';
import { blockedText, blockPerson } from '../../data/people/newBlocks';
import { openReport } from '../../shell/doors';
import { IconButton } from '../../ui/IconButton';
import { chooseFrom, confirm } from '../../ui/overlay/ask';
import type { Person } from './usePerson';

interface PersonMenuProps {
  userId: string;
  shown: Person;
  onClose: () => void;
}

/** Reporting and blocking, behind one button on the cover. */
export function PersonMenu({ userId, shown, onClose }: PersonMenuProps) {
  const { viewerId, isOwn, isBlocked, person } = shown;
  if (!viewerId || isOwn) return null;
  const username = person?.username;

  const block = async () => {
    const isSure = await confirm({
      title: 'Block user',
      message: `Block @${username || 'this user'}? You won't see each other's content and they can't message you.`,
      action: 'Block',
      danger: true,
    });
    if (!isSure) return;
    if (!(await blockPerson(viewerId, userId, username))) return;
    tell(blockedText(username));
    onClose();
  };
  const choose = async () => {
    const action = await chooseFrom({
      title: username ? `@${username}` : undefined,
      items: [
        { key: 'report', label: 'Report', icon: 'flag' },
        ...(isBlocked ? [] : [{ key: 'block', label: 'Block', icon: 'slash', danger: true }]),
      ],
    });
    if (action === 'report') openReport('user', userId);
    if (action === 'block') await block();
  };
  return (
    <IconButton kind="scrim" size={40} icon="more-horizontal" label="More" onPress={() => void choose()} />
  );
}
