import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';

export const CareerStatsManager = {
  getForUser: (userId: string) =>
    callRead(
      'CareerStatsManager.getForUser',
      () =>
        backendClient
          .from('player_career_stats')
          .select('*')
          .eq('user_id', userId)
          .order('matches_count', { ascending: false }),
      { fallback: [] },
    ),

  getForUserAndSport: (userId: string, sportType: string) =>
    callRead(
      'CareerStatsManager.getForUserAndSport',
      () =>
        backendClient
          .from('player_career_stats')
          .select('*')
          .match({ user_id: userId, sport_type: sportType })
          .maybeSingle(),
      { fallback: null },
    ),

  /** Recalculates the user's statistics from recorded match events. */
  async recomputeFromMatchEvents(userId: string, sportType: string): Promise<void> {
    await callWrite(
      'CareerStatsManager.recomputeFromMatchEvents',
      () => backendClient.rpc('recompute_career_stats', { p_user_id: userId, p_sport_type: sportType }),
      { attempts: 1 },
    );
  },
};
