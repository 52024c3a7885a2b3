import type { MatchCardTeam } from './parseMatchCard';

const HEX_COLOR = /^#([0-9a-f]{3}|[0-9a-f]{6})$/i;

export const DEFAULT_HOME_COLOR = '#00f2ff';
export const DEFAULT_AWAY_COLOR = '#d946ef';

/** Returns the team's color, or the default if it isn't a hex color. */
export const teamColor = (team: MatchCardTeam, fallback = DEFAULT_HOME_COLOR) =>
  [team.color, team.color1].find((color): color is string => !!color && HEX_COLOR.test(color)) ?? fallback;
