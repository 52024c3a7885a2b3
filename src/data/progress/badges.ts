import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';

/** Statistics of the signed-in user that badges depend on. */
export interface BadgeCounts {
  /** All posted events, including cancelled ones. */
  events: number;
  /** Posted events that aren't cancelled or deleted. */
  standing_events: number;
  /** Vibes of the most liked event. */
  most_vibes: number;
  following: number;
  echoes: number;
  saves: number;
  /** Number of door check-ins. */
  admissions: number;
  answers: number;
  late_answers: number;
  early_answers: number;
  /** Number of cities with events to which the user has RSVPed. */
  cities: number;
}

export const readBadgeCounts = async () =>
  (await callRead('readBadgeCounts', () => backendClient.rpc('my_badge_counts'))) as BadgeCounts | undefined;

/** Stores the earned badges next to those that the backend awards. Returns whether that succeeded. */
export const saveEarnedBadges = (badges: string[]) =>
  callWrite(
    'saveEarnedBadges',
    async () => {
      const { error } = await backendClient.rpc('save_badges', { p_badges: badges });
      // Return true, because an empty result would count as a failed write.
      return error ? { error } : true;
    },
    { attempts: 1 },
  );
