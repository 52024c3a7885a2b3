import { storage } from '../core/store/storage';
import type { OwnProfile } from '../data/records';
import { isIdentityMode, UNLISTED_DESCRIPTION } from '../shell/identity/modes';
import { createStableBlur } from '../shell/identity/privacy';
import type { IdentityState } from '../shell/identity/useIdentity';
import { showMenu } from '../ui/overlay/prompts';
import type { TouchDownPrivacy } from './touchDown';
import { touchDownExplainedKey } from './touchDownExplainedKey';

type VisibilitySettings = Partial<Pick<OwnProfile, 'is_discoverable' | 'share_events'>>;

const isVisibleToOthers = (profile: VisibilitySettings | null) =>
  profile?.is_discoverable !== false && profile?.share_events !== false;

function visibilityText(profile: VisibilitySettings | null) {
  if (profile?.share_events === false)
    return "You don't share events, so others don't see that you are here.";
  return `${isVisibleToOthers(profile) ? 'People at this event and your friends' : 'Your friends'} see that you are here.`;
}

/**
 * Before the first Touch Down on this device, explains who can see it and lets the user choose a privacy
 * mode. Returns the privacy settings, or null if the user closed the prompt.
 */
export async function confirmTouchDownPrivacy(
  userId: string,
  identity: IdentityState,
  profile: VisibilitySettings | null,
): Promise<TouchDownPrivacy | null> {
  const { identityMode, allModes, setIdentityMode } = identity;
  if (await storage.get(touchDownExplainedKey(userId))) return identity;
  const selectedMode = await showMenu({
    title: 'Touch Down',
    message: `${visibilityText(profile)} How do you want to appear?`,
    items: Object.values(allModes).map(({ key, label, icon, description }) => ({
      key,
      label,
      icon,
      caption: key === 'public' && !isVisibleToOthers(profile) ? UNLISTED_DESCRIPTION : description,
      selected: key === identityMode,
    })),
  });
  if (!isIdentityMode(selectedMode)) return null;
  void storage.set(touchDownExplainedKey(userId), 'yes');
  if (selectedMode === identityMode) return identity;
  // If the device can't save the mode, it applies until the app closes.
  await setIdentityMode(selectedMode).catch(() => {});
  // Send no position in Incognito mode. In other modes, a blurred one is enough to show that the user is at
  // the venue.
  return {
    identityMode: selectedMode,
    applyLocationPrivacy: selectedMode === 'celebrity' ? () => null : createStableBlur(),
  };
}
