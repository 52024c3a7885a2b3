import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { invalidate } from '../kit/invalidate';

/** What the server pays for a deed, once each. */
export const XP_MAP = { EVENT_POST: 100, RSVP: 20, CHECK_IN: 50, VIBE_GIVEN: 10, BOOKING_COMPLETE: 200 };

export interface ExperienceGain {
  xp: number;
  level: number;
  leveledUp: boolean;
}

export const MAX_LEVEL = 100;

/** The experience at which a level starts. */
export const xpForLevel = (level: number) => (level - 1) ** 2 * 50;

export const LevelManager = {
  /** Claims the points of the newest deed of this kind; the level-up notice comes from the server. */
  async addXP(userId: string, action: string): Promise<ExperienceGain | null> {
    const gained = await callRead('LevelManager.addXP', () =>
      backendClient.rpc('add_xp', { p_user_id: userId, p_action: action }),
    );
    if (gained) invalidate('progress', { userId });
    return (gained as unknown as ExperienceGain | undefined) ?? null;
  },

  /** The same on the own page and in the server's notice. */
  calculateLevel: (xp: number) =>
    Math.min(MAX_LEVEL, Math.floor(Math.sqrt(Math.max(0, xp) / xpForLevel(2))) + 1),
};
