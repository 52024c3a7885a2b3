import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { invalidate } from '../kit/invalidate';

/** Makes the server recalculate a user's Voru Score and milestones. Returns 0 if the request fails. */
export async function computeVibeScore(userId: string): Promise<number> {
  await callRead('ScoreEngine.applyVibeDecay', () => backendClient.rpc('apply_vibe_decay'));
  const score = await callRead('ScoreEngine.computeVibeScore', () =>
    backendClient.rpc('recompute_vibe_score', { p_user_id: userId }),
  );
  invalidate('profile', { userId });
  return score ?? 0;
}
