import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore, callWrite, retryOnce, showRefusedWords } from '../../core/backend/requests';
import { messageOf } from '../../core/text/mask';
import { readAll } from '../kit/readAll';
import type { Profile, Row } from '../records';

export const TOURNAMENT_ROLES = [
  { key: 'results_editor', label: 'Results Editor', blurb: 'Enters & edits match results', icon: 'edit-3' },
  { key: 'log_keeper', label: 'Log Keeper', blurb: 'Maintains the standings / league log', icon: 'list' },
  {
    key: 'fixtures_manager',
    label: 'Fixtures Manager',
    blurb: 'Sets the schedule & fixtures',
    icon: 'calendar',
  },
  { key: 'disciplinary', label: 'Disciplinary', blurb: 'Cards, bans & disputes', icon: 'shield' },
  { key: 'head_organizer', label: 'Head Organiser', blurb: 'Overall tournament authority', icon: 'award' },
] as const;

export type TournamentRole = (typeof TOURNAMENT_ROLES)[number]['key'];
type Person = Pick<Profile, 'id' | 'username' | 'avatar_url'>;
type OptionalId = string | null | undefined;

/** Maximum for one competition: five votes per club. */
const MAX_VOTES = 20_000;

interface NewCompetition {
  /** Client-generated, so that a retry doesn't create a second competition. */
  id?: string;
  name: string;
  sport_type?: string | null;
  kind?: string;
  region?: string | null;
  country?: string;
  organizerId: OptionalId;
  seasonName?: string | null;
}

export interface PredictionTally {
  total: number;
  /** Number of predictions by label. */
  tally: Record<string, number>;
  /** The match is over, so further predictions don't count. */
  is_over?: boolean;
}

export interface CandidateVotes {
  candidate: Person;
  candidate_id: string;
  votes: number;
}

export type VoteRefusal = { ok: false; error: string };

/** Counts one vote per club for each candidate. Ties keep the order of nomination. */
export function countRoleVotes(
  votes: { candidate: Person | null; voter_club_id: string }[],
): CandidateVotes[] {
  const clubs = new Map<string, { candidate: Person; voters: Set<string> }>();
  for (const { candidate, voter_club_id } of votes) {
    if (!candidate) continue;
    const entry = clubs.get(candidate.id) ?? { candidate, voters: new Set() };
    entry.voters.add(voter_club_id);
    clubs.set(candidate.id, entry);
  }
  return [...clubs.values()]
    .map(({ candidate, voters }) => ({ candidate, candidate_id: candidate.id, votes: voters.size }))
    .sort((a, b) => b.votes - a.votes);
}

/** Returns the response of a database function, or its reason for refusing. */
async function callVote<T>(
  request: () => PromiseLike<{ data: unknown; error: unknown; status: number }>,
): Promise<({ ok: true } & T) | VoteRefusal> {
  try {
    const { data, error } = await retryOnce(request);
    return error ? { ok: false, error: messageOf(error) } : { ok: true, ...(data as T) };
  } catch (error) {
    return { ok: false, error: messageOf(error) };
  }
}

export const TournamentEngine = {
  /** Returns the user's clubs with their competitions; undefined if the request fails. */
  async getMyTeams(ownerId: OptionalId) {
    if (!ownerId) return [];
    return callRead('TournamentEngine.getMyTeams', () =>
      backendClient
        .from('clubs')
        .select('id, name, short_name, logo_url, sport_teams(events(competition_id))')
        .eq('owner_id', ownerId)
        .order('created_at'),
    );
  },

  async createCompetition(fields: NewCompetition): Promise<Row<'competitions'> | null> {
    const { name, organizerId, seasonName, sport_type, ...competition } = fields;
    if (!name?.trim() || !organizerId) return null;
    const { data: created = null } = await callStore(
      'TournamentEngine.createCompetition',
      () =>
        backendClient
          .from('competitions')
          .upsert({
            ...competition,
            name: name.trim(),
            sport_type: sport_type || 'general',
            organizer_id: organizerId,
          })
          .select()
          .single(),
      { attempts: 1 },
    ).then(showRefusedWords);
    const season = seasonName?.trim();
    if (created && season)
      await callWrite(
        'TournamentEngine.createCompetition.season',
        () =>
          backendClient
            .from('seasons')
            .insert({ competition_id: created.id, name: season, is_current: true }),
        { attempts: 1 },
      );
    return created;
  },

  async getMyCompetitions(organizerId: OptionalId) {
    if (!organizerId) return [];
    return callRead('TournamentEngine.getMyCompetitions', () =>
      backendClient
        .from('competitions')
        .select('id, name, sport_type, kind, region')
        .eq('organizer_id', organizerId)
        .order('created_at', { ascending: false }),
    );
  },

  /** Returns a competition; null if it doesn't exist, undefined if the request fails. */
  getCompetition: (id: string) =>
    callRead('TournamentEngine.getCompetition', () =>
      backendClient.from('competitions').select('*').eq('id', id).maybeSingle(),
    ),

  getOfficials: (competitionId: string) =>
    callRead('TournamentEngine.getOfficials', () =>
      backendClient
        .from('tournament_officials')
        .select('role, votes_at_election, elected_at, user:profiles(id, username, avatar_url)')
        .eq('competition_id', competitionId),
    ),

  /** Returns the votes for all offices, to be counted by `countRoleVotes`. */
  getVotes: (competitionId: string) =>
    readAll('TournamentEngine.getVotes', MAX_VOTES, (from, to) =>
      backendClient
        .from('tournament_role_votes')
        .select('role, voter_club_id, candidate_id, candidate:profiles(id, username, avatar_url)')
        .eq('competition_id', competitionId)
        .order('created_at')
        .order('id')
        .range(from, to),
    ),

  castRoleVote: (vote: {
    competitionId: string;
    role: TournamentRole;
    candidateId: string;
    clubId: string;
  }) =>
    callVote<{ elected: boolean; leader_votes: number; threshold: number }>(() =>
      backendClient.rpc('cast_role_vote', {
        p_competition: vote.competitionId,
        p_role: vote.role,
        p_candidate: vote.candidateId,
        p_club: vote.clubId,
      }),
    ),

  async getPredictionTally(eventId: string): Promise<PredictionTally> {
    const result = await callRead('TournamentEngine.getPredictionTally', () =>
      backendClient.rpc('prediction_tally', { p_event: eventId }),
    );
    return (result as unknown as PredictionTally | undefined) ?? { total: 0, tally: {} };
  },

  async getMyPrediction(eventId: string, userId: OptionalId) {
    if (!userId) return null;
    return callRead(
      'TournamentEngine.getMyPrediction',
      () =>
        backendClient
          .from('match_predictions')
          .select('predicted_side, predicted_label, predicted_team_id')
          .match({ event_id: eventId, user_id: userId })
          .maybeSingle(),
      { fallback: null },
    );
  },

  castPrediction: (guess: {
    eventId: string;
    side?: string | null;
    teamId?: string | null;
    label?: string | null;
    matchId?: string | null;
  }) =>
    callVote<PredictionTally>(() =>
      backendClient.rpc('cast_match_prediction', {
        p_event: guess.eventId,
        p_side: guess.side as string,
        p_team: guess.teamId ?? undefined,
        p_label: guess.label ?? undefined,
        p_match: guess.matchId ?? undefined,
      }),
    ),
};
