import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';

/** What badges are for: how much the signed-in person did. */
export interface BadgeCounts {
  /** Posted, whatever became of them. */
  events: number;
  /** Posted, and neither called off nor taken back. */
  standing_events: number;
  /** Of their most liked event. */
  most_vibes: number;
  following: number;
  echoes: number;
  saves: number;
  /** How often a door let them in. */
  admissions: number;
  answers: number;
  late_answers: number;
  early_answers: number;
  /** In which the events are that they answered. */
  cities: number;
}

export const readBadgeCounts = async () =>
  (await callRead('readBadgeCounts', () => backendClient.rpc('my_badge_counts'))) as BadgeCounts | undefined;

/** Those that the backend gives stay beside them. Answers whether they were stored. */
export const saveEarnedBadges = (badges: string[]) =>
  callWrite('saveEarnedBadges', async () => {
    const { error } = await backendClient.rpc('save_badges', { p_badges: badges });
    // An empty list is stored like any other.
    return error ? { error } : true;
  });
