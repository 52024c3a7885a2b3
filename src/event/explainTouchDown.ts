import { storage } from '../core/store/storage';
import type { OwnProfile } from '../data/records';
import { isMode, UNLISTED } from '../shell/identity/modes';
import { steadyBlur } from '../shell/identity/privacy';
import type { IdentityState } from '../shell/identity/useIdentity';
import { chooseFrom } from '../ui/overlay/ask';
import { explainedKey } from './explainedKey';
import type { Privacy } from './touchDown';

type Listing = Partial<Pick<OwnProfile, 'is_discoverable' | 'share_events'>>;

const isListed = (profile: Listing | null) =>
  profile?.is_discoverable !== false && profile?.share_events !== false;

function whoSees(profile: Listing | null) {
  if (profile?.share_events === false)
    return "You don't share events, so others don't see that you are here.";
  return `${isListed(profile) ? 'People at this event and your friends' : 'Your friends'} see that you are here.`;
}

/**
 * Before the first Touch Down on this device: says who sees it and lets the user choose a privacy mode. Strangers don't see
 * users who aren't listed. Returns how the Touch Down is stored, or null if the user closes the question.
 */
export async function explainTouchDown(
  userId: string,
  identity: IdentityState,
  profile: Listing | null,
): Promise<Privacy | null> {
  const { identityMode, allModes, setIdentityMode } = identity;
  if (await storage.get(explainedKey(userId))) return identity;
  const chosen = await chooseFrom({
    title: 'Touch Down',
    message: `${whoSees(profile)} How do you want to appear?`,
    items: Object.values(allModes).map(({ key, label, icon, description }) => ({
      key,
      label,
      icon,
      caption: key === 'public' && !isListed(profile) ? UNLISTED : description,
      selected: key === identityMode,
    })),
  });
  if (!isMode(chosen)) return null;
  void storage.set(explainedKey(userId), 'yes');
  if (chosen === identityMode) return identity;
  // It holds until the app closes if this device can't store it.
  await setIdentityMode(chosen).catch(() => {});
  // A rough position still shows that the user is at the venue, which opens the list of the people there.
  return { identityMode: chosen, applyLocationPrivacy: chosen === 'celebrity' ? () => null : steadyBlur() };
}
