import { floorScore } from '../../../data/people/ranks';
import type { OwnProfile } from '../../../data/records';

type VibeCardProfile = Pick<OwnProfile, 'username' | 'vibe_score' | 'bio'>;

/** What somebody's Rera Vode says: only what stands on their profile. */
export function vibeCardText({ username, vibe_score, bio }: VibeCardProfile) {
  const shortBio = bio?.replace(/\s+/g, ' ').trim();
  return [
    '🎴 Rera Vode',
    `@${username || 'Raroz'}`,
    `⚡ ${floorScore(vibe_score)} pts`,
    ...(shortBio ? [`"${shortBio}"`] : []),
  ].join('\n');
}
