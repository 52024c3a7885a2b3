/*
 * Offers reporting and blocking for another person's profile. The button opens a menu, and its
 * choice leads either to the report screen or through a confirmation to the block.
 */
import { showToast } from '../../core/toast';
import { blockedMessage, blockPerson } from '../../data/people/blockOutbox';
import { openReport } from '../../shell/screens';
import { IconButton } from '../../ui/IconButton';
import { showConfirm, showMenu } from '../../ui/overlay/prompts';
import type { PersonProfile } from './usePersonProfile';

interface PersonMenuProps {
  userId: string;
  person: PersonProfile;
  onClose: () => void;
}

export function PersonMenu({ userId, person: personProfile, onClose }: PersonMenuProps) {
  const { viewerId, isOwn, isBlocked, person } = personProfile;
  // Needs a signed-in viewer, whose id the block is stored under.
  if (!viewerId || isOwn) return null;
  const username = person?.username;

  // Closes the profile only after the block went through. If the user cancels or blockPerson
  // returns a falsy value, the profile stays open and no message is shown from here.
  const block = async () => {
    const isConfirmed = await showConfirm({
      title: 'Block user',
      message: `Block @${username || 'this user'}? You won't see each other's content and they can't message you.`,
      action: 'Block',
      danger: true,
    });
    if (!isConfirmed) return;
    if (!(await blockPerson(viewerId, userId, username))) return;
    showToast(blockedMessage(username));
    onClose();
  };
  const choose = async () => {
    // Someone already blocked gets only the report item.
    const action = await showMenu({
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
