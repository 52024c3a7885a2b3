import { backendClient } from '../../core/backend/backendClient';
import { retryOnce } from '../../core/backend/requests';
import { newId } from '../../core/text/ids';
import { eventTable, type NewRow, storedOrThrow } from '../kit/eventTable';
import type { ColumnsIn, Row, Update } from '../records';

/** Public team columns. The roster is excluded. */
const TEAM_COLUMNS =
  'id, event_id, club_id, name, short_name, logo_url, color1, color2, player_count, position, group_id, won, drawn, lost, points, created_at, updated_at';
export type SportTeam = Pick<Row<'sport_teams'>, ColumnsIn<typeof TEAM_COLUMNS>>;

export interface RosterPlayer {
  id: string;
  name: string;
  number?: string;
  position?: string;
  photo_url?: string | null;
}

const teams = eventTable('sport_teams', [['position'], ['name']], { columns: TEAM_COLUMNS });

/** Manages the sport settings of an event. */
export const SportConfig = {
  /** Returns null if there are no settings yet, undefined if the request fails. */
  async get(eventId: string): Promise<Row<'event_sport_config'> | null | undefined> {
    const { data, error } = await backendClient
      .from('event_sport_config')
      .select()
      .eq('event_id', eventId)
      .maybeSingle();
    return error ? undefined : data;
  },

  upsert: (eventId: string, fields: Update<'event_sport_config'>) =>
    storedOrThrow(
      'SportConfig.upsert',
      retryOnce(() =>
        backendClient
          .from('event_sport_config')
          .upsert({ ...fields, event_id: eventId, updated_at: new Date().toISOString() })
          .select()
          .single(),
      ),
    ),

  /** Sets the sport only if there are no settings yet. */
  begin: (eventId: string, sport_type: string) =>
    storedOrThrow(
      'SportConfig.begin',
      retryOnce(() =>
        backendClient
          .from('event_sport_config')
          .upsert({ event_id: eventId, sport_type }, { ignoreDuplicates: true }),
      ),
    ),
};

/** Manages the teams of an event. The database updates the table and the event card. */
export const TeamManager = {
  list: teams.list as unknown as (eventId: string) => Promise<SportTeam[] | undefined>,

  /**
   * Adds a team. The first team sets the event's sport, which determines when matches end and how followers
   * are notified.
   */
  async create(eventId: string, fields: NewRow<'sport_teams'>, sport?: string) {
    if (sport) await SportConfig.begin(eventId, sport);
    return teams.create(eventId, fields);
  },

  update: (teamId: string, fields: Update<'sport_teams'>) =>
    teams.update(teamId, { ...fields, updated_at: new Date().toISOString() }),
  delete: teams.delete,

  /** Returns the team's players, whom only the event's team can read. */
  getRoster: (teamId: string) =>
    storedOrThrow(
      'TeamManager.getRoster',
      backendClient.rpc('team_roster', { p_team_id: teamId }),
    ) as unknown as Promise<RosterPlayer[] | null>,

  async addPlayer(teamId: string, player: Omit<RosterPlayer, 'id'> & { id?: string }): Promise<RosterPlayer> {
    const entry = { id: newId(), ...player };
    await changeRoster(teamId, entry.id, entry);
    return entry;
  },
  removePlayer: (teamId: string, playerId: string) => changeRoster(teamId, playerId),
};

async function changeRoster(teamId: string, playerId: string, player?: RosterPlayer) {
  const isStored = await storedOrThrow(
    'TeamManager.changeRoster',
    retryOnce(() =>
      backendClient.rpc('change_roster', {
        p_team_id: teamId,
        p_player_id: playerId,
        p_player: player as never,
      }),
    ),
  );
  if (!isStored) throw new Error('This team was removed, or you no longer run this event.');
}
