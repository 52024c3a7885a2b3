import { floorScore } from '../../../data/people/ranks';
import type { OwnProfile } from '../../../data/records';

type VibeCardProfile = Pick<OwnProfile, 'username' | 'vibe_score' | 'bio'>;

/** Returns the text of a Rera Vode card; it contains public profile data only. */
export function vibeCardText({ username, vibe_score, bio }: VibeCardProfile) {
  const shortBio = bio?.replace(/\s+/g, ' ').trim();
  return [
    '🎴 Rera Vode',
    `@${username || 'Raroz'}`,
    `⚡ ${floorScore(vibe_score)} pts`,
    ...(shortBio ? [`"${shortBio}"`] : []),
  ].join('\n');
}
