import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import type { ColumnsIn, Row, RpcResult } from '../../records';

const TEAM_COLUMNS = 'id, name, project_title, project_desc, project_url, demo_url, tech_stack, submitted';

export type ContestTeamSummary = Pick<Row<'event_teams'>, ColumnsIn<typeof TEAM_COLUMNS>>;
/** A team's total for one criterion, and its percentage. */
export type TeamScore = RpcResult<'team_scores'>[number];

/** Returns the teams of a contest by name, with the judges' scores. */
export async function readContestTeams(eventId: string) {
  const [teams, scores] = await Promise.all([
    callRead('readTeams', () =>
      backendClient
        .from('event_teams')
        .select(TEAM_COLUMNS)
        .eq('event_id', eventId)
        .order('name')
        .order('id'),
    ),
    callRead('readTeams:scores', () => backendClient.rpc('team_scores', { p_event_id: eventId })),
  ]);
  return teams && scores && { teams, scores };
}
