import { wholeScore } from '../../../data/people/ranks';
import type { OwnProfile } from '../../../data/records';

type Shown = Pick<OwnProfile, 'username' | 'vibe_score' | 'bio'>;

/** What somebody's Rera Vode says: only what stands on their profile. */
export function vibeCardText({ username, vibe_score, bio }: Shown) {
  const words = bio?.replace(/\s+/g, ' ').trim();
  return [
    '🎴 Rera Vode',
    `@${username || 'Raroz'}`,
    `⚡ ${wholeScore(vibe_score)} pts`,
    ...(words ? [`"${words}"`] : []),
  ].join('\n');
}
