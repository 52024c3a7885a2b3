import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { invalidate } from '../kit/invalidate';

/** Experience points per action. The server pays each action once. */
export const XP_MAP = { EVENT_POST: 100, RSVP: 20, CHECK_IN: 50, VIBE_GIVEN: 10, BOOKING_COMPLETE: 200 };

export interface ExperienceGain {
  xp: number;
  level: number;
  leveledUp: boolean;
}

export const MAX_LEVEL = 100;

/** Returns the experience points at which a level starts. */
export const xpForLevel = (level: number) => (level - 1) ** 2 * 50;

export const LevelManager = {
  /** Claims the points for the newest action of this kind. The server sends the level-up notification. */
  async addXP(userId: string, action: string): Promise<ExperienceGain | null> {
    const gained = await callRead('LevelManager.addXP', () =>
      backendClient.rpc('add_xp', { p_user_id: userId, p_action: action }),
    );
    if (gained) invalidate('progress', { userId });
    return (gained as unknown as ExperienceGain | undefined) ?? null;
  },

  /** Returns the level for these experience points. Must match the database function `app.level_for_xp`. */
  calculateLevel: (xp: number) =>
    Math.min(MAX_LEVEL, Math.floor(Math.sqrt(Math.max(0, xp) / xpForLevel(2))) + 1),
};
