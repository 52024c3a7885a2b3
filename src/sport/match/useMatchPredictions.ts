import { useRef, useState } from 'react';
import { refusalText } from '../../core/backend/requests';
import { showToast } from '../../core/toast';
import { useRead } from '../../data/kit/useRead';
import { TeamManager } from '../../data/sport/teams';
import { type PredictionTally, TournamentEngine } from '../../data/sport/tournamentEngine';
import { haptics } from '../../device/haptics';
import { openSignIn } from '../../shell/screens';

/** More teams don't fit on the card, and few users predict the winner of a whole league. */
const MAX_TEAMS = 4;
const PREDICTION_SIDES = ['home', 'away', 'team_2', 'team_3'];

export interface MatchPrediction {
  key: string;
  label: string;
  side: string;
  teamId: string | null;
}

/**
 * Returns the options to predict: the home team first, as on the match card, and "Draw" for matches of two
 * teams.
 */
export function predictionOptionsOf(
  teams: readonly { id: string; name: string }[],
  homeId?: string,
): MatchPrediction[] {
  const options = [...teams]
    .sort((a, b) => Number(b.id === homeId) - Number(a.id === homeId))
    .slice(0, MAX_TEAMS)
    .map(
      ({ id, name }, index): MatchPrediction => ({
        key: id,
        label: name,
        side: PREDICTION_SIDES[index],
        teamId: id,
      }),
    );
  return options.length === 2
    ? [...options, { key: 'draw', label: 'Draw', side: 'draw', teamId: null }]
    : options;
}

/** Returns an option's share of all predictions in whole percent. */
export const predictionPercentage = ({ total, tally }: PredictionTally, label: string) =>
  total > 0 ? Math.round(((tally[label] ?? 0) / total) * 100) : 0;

function movePrediction(
  { total, tally, ...rest }: PredictionTally,
  from: string | null,
  to: string,
): PredictionTally {
  const counts = { ...tally };
  if (from) counts[from] = Math.max(0, (counts[from] ?? 0) - 1);
  counts[to] = (counts[to] ?? 0) + 1;
  return { ...rest, tally: counts, total: total + (from ? 0 : 1) };
}

/** Returns the fans' predictions and the viewer's own. */
export function useMatchPredictions(eventId: string, userId: string | null, homeId?: string) {
  const [isVoting, setVoting] = useState(false);
  /**
   * Latest own prediction, kept until the server returns it. A slow read may have started before the vote.
   */
  const [latestPrediction, setLatestPrediction] = useState<{ key: string; number: number } | null>(null);
  /** Number of own predictions the backend has confirmed. */
  const confirmedCount = useRef(0);
  const read = useRead(`${eventId} ${userId}`, async () => {
    const confirmedBefore = confirmedCount.current;
    const [teams, votes, ownPrediction] = await Promise.all([
      TeamManager.list(eventId),
      TournamentEngine.getPredictionTally(eventId),
      TournamentEngine.getMyPrediction(eventId, userId),
    ]);
    return (
      teams && {
        options: predictionOptionsOf(teams, homeId),
        votes,
        pick: ownPrediction?.predicted_label ?? null,
        known: confirmedBefore,
      }
    );
  });

  const vote = async ({ key, side, teamId, label }: MatchPrediction) => {
    if (!userId) {
      showToast('Sign in to predict', 'info');
      return openSignIn();
    }
    if (isVoting) return;
    setVoting(true);
    haptics.medium();
    setLatestPrediction({ key, number: confirmedCount.current + 1 });
    const result = await TournamentEngine.castPrediction({ eventId, side, teamId, label });
    setVoting(false);
    if (!result.ok) {
      setLatestPrediction(null);
      showToast(refusalText(result.error) ?? 'Could not save prediction', 'error');
      return read.reload();
    }
    haptics.success();
    confirmedCount.current++;
    const { total, tally } = result;
    if (read.change((now) => ({ ...now, pick: label, votes: { ...now.votes, total, tally } })))
      setLatestPrediction(null);
    else read.reload();
  };

  const { value } = read;
  const isNewer = !!value && !!latestPrediction && value.known < latestPrediction.number;
  const pick = isNewer && value.options.find(({ key }) => key === latestPrediction.key)?.label;
  return {
    ...read,
    value:
      value && pick && pick !== value.pick
        ? { ...value, pick, votes: movePrediction(value.votes, value.pick, pick) }
        : value,
    isVoting,
    vote,
  };
}
