import { useRef, useState } from 'react';
import { tell } from '../../core/tell';
import { refusalText } from '../../data/kit/refusal';
import { useRead } from '../../data/kit/useRead';
import { TeamManager } from '../../data/sport/teams';
import { type Tally, TournamentEngine } from '../../data/sport/tournamentEngine';
import { haptics } from '../../device/haptics';
import { openSignIn } from '../../shell/doors';

/** More don't fit on the card, and hardly anybody calls the winner of a league. */
const MOST_TEAMS = 4;
const SIDES = ['home', 'away', 'team_2', 'team_3'];

export interface Call {
  key: string;
  label: string;
  side: string;
  teamId: string | null;
}

/** The home team first, as on the match card, and a draw between two. */
export function callsOf(teams: readonly { id: string; name: string }[], homeId?: string): Call[] {
  const calls = [...teams]
    .sort((a, b) => Number(b.id === homeId) - Number(a.id === homeId))
    .slice(0, MOST_TEAMS)
    .map(({ id, name }, at): Call => ({ key: id, label: name, side: SIDES[at], teamId: id }));
  return calls.length === 2 ? [...calls, { key: 'draw', label: 'Draw', side: 'draw', teamId: null }] : calls;
}

/** Of all calls, in whole percent. */
export const shareOf = ({ total, tally }: Tally, label: string) =>
  total > 0 ? Math.round(((tally[label] ?? 0) / total) * 100) : 0;

function moved({ total, tally, ...rest }: Tally, from: string | null, to: string): Tally {
  const counts = { ...tally };
  if (from) counts[from] = Math.max(0, (counts[from] ?? 0) - 1);
  counts[to] = (counts[to] ?? 0) + 1;
  return { ...rest, tally: counts, total: total + (from ? 0 : 1) };
}

/** What fans think of who will win, and the viewer's own call. */
export function useCalls(eventId: string, userId: string | null, homeId?: string) {
  const [isVoting, setVoting] = useState(false);
  /** The call just made, until what is read has it: a slow read may have begun before. */
  const [made, setMade] = useState<{ key: string; number: number } | null>(null);
  /** How many calls of this device the backend has answered. */
  const stored = useRef(0);
  const read = useRead(`${eventId} ${userId}`, async () => {
    const known = stored.current;
    const [teams, votes, own] = await Promise.all([
      TeamManager.list(eventId),
      TournamentEngine.getPredictionTally(eventId),
      TournamentEngine.getMyPrediction(eventId, userId),
    ]);
    return teams && { calls: callsOf(teams, homeId), votes, pick: own?.predicted_label ?? null, known };
  });

  const vote = async ({ key, side, teamId, label }: Call) => {
    if (!userId) {
      tell('Sign in to predict', 'info');
      return openSignIn();
    }
    if (isVoting) return;
    setVoting(true);
    haptics.medium();
    setMade({ key, number: stored.current + 1 });
    const answer = await TournamentEngine.castPrediction({ eventId, side, teamId, label });
    setVoting(false);
    if (!answer.ok) {
      setMade(null);
      tell(refusalText(answer.error) ?? 'Could not save prediction', 'error');
      return read.reload();
    }
    haptics.success();
    stored.current++;
    const { total, tally } = answer;
    if (read.change((now) => ({ ...now, pick: label, votes: { ...now.votes, total, tally } }))) setMade(null);
    else read.reload();
  };

  const { value } = read;
  const isNewer = !!value && !!made && value.known < made.number;
  const pick = isNewer && value.calls.find(({ key }) => key === made.key)?.label;
  return {
    ...read,
    value:
      value && pick && pick !== value.pick
        ? { ...value, pick, votes: moved(value.votes, value.pick, pick) }
        : value,
    isVoting,
    vote,
  };
}
