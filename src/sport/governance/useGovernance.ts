import { useState } from 'react';
import { showToast } from '../../core/toast';
import { useRead } from '../../data/kit/useRead';
import {
  countRoleVotes,
  TOURNAMENT_ROLES,
  TournamentEngine,
  type TournamentRole,
} from '../../data/sport/tournamentEngine';
import { openSignIn } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';

/** Used if the competition doesn't define how many votes win a role. */
const DEFAULT_THRESHOLD = 5;

async function readGovernance(competitionId: string, userId: string | null) {
  const [competition, officials, votes, teams] = await Promise.all([
    TournamentEngine.getCompetition(competitionId),
    TournamentEngine.getOfficials(competitionId),
    TournamentEngine.getVotes(competitionId),
    TournamentEngine.getMyTeams(userId),
  ]);
  if (competition === undefined || !officials || !votes || !teams) return undefined;
  // Only clubs that play in the competition can vote.
  const participants = teams.filter(({ sport_teams }) =>
    sport_teams.some(({ events }) => events?.competition_id === competitionId),
  );
  return { competition, officials, votes, teams: participants };
}

/** Returns a competition's elected roles, their candidates and the vote of the viewer's club. */
export function useGovernance(competitionId: string) {
  const { user, profile } = useAuth();
  const userId = user?.id ?? null;
  const { state, value, reload } = useRead(`${competitionId}:${userId}`, () =>
    readGovernance(competitionId, userId),
  );
  const [chosenId, setClubId] = useState<string | null>(null);
  const [busy, setBusy] = useState<string | null>(null);
  const { competition, officials = [], votes = [], teams = [] } = value ?? {};
  const clubId = chosenId ?? teams[0]?.id ?? null;

  const vote = async (role: TournamentRole, candidateId: string, name: string) => {
    if (!userId) return void openSignIn('Sign in to vote');
    if (!clubId) return showToast('You need a team (club) to vote', 'info');
    if (busy) return;
    setBusy(`${role} ${candidateId}`);
    const result = await TournamentEngine.castRoleVote({ competitionId, role, candidateId, clubId });
    setBusy(null);
    if (!result.ok) {
      reload(); // The candidate may have withdrawn.
      if (result.error.includes('NOT_PLAYING'))
        return showToast('Only teams that play here can vote', 'info');
      const isNotRepresentative = result.error.includes('NOT_TEAM_REP');
      return showToast(isNotRepresentative ? 'Only a team owner can vote' : 'Could not vote', 'error');
    }
    const { elected, leader_votes, threshold } = result;
    showToast(elected ? `${name} elected!` : `Vote cast (${leader_votes}/${threshold})`, 'success');
    reload();
  };

  return {
    state,
    isRead: !!value,
    reload,
    name: competition?.name ?? 'Tournament',
    threshold: competition?.vote_threshold || DEFAULT_THRESHOLD,
    teams,
    clubId,
    setClubId,
    /** Vote being sent, as "role candidateId". */
    busy,
    isMember: !!userId,
    vote,
    runForRole: (role: TournamentRole) => vote(role, userId ?? '', profile?.username ?? 'You'),
    offices: TOURNAMENT_ROLES.map((office) => {
      const roleVotes = votes.filter(({ role }) => role === office.key);
      return {
        ...office,
        official: officials.find(({ role }) => role === office.key),
        standings: countRoleVotes(roleVotes),
        // Each user has one vote, whichever of their clubs gave it.
        ownVote: roleVotes.find(({ voter_club_id }) => teams.some(({ id }) => id === voter_club_id))
          ?.candidate_id,
      };
    }),
  };
}

export type GovernanceState = ReturnType<typeof useGovernance>;
export type ElectedRole = GovernanceState['offices'][number];
