import { useState } from 'react';
import { log } from '../../core/log';
import { MembershipManager } from '../../data/sport/membershipManager';
import { type RosterPlayer, type SportTeam, TeamManager } from '../../data/sport/teams';
import { EditableList } from '../../ui/form/EditableList';
import type { RowLook } from '../../ui/form/EditableRow';
import { useRowEditor } from '../../ui/form/useRowEditor';
import { ClubLink, type LinkedClub } from './ClubLink';
import { nounOf } from './rounds';
import type { OfMatchDay } from './useMatchDay';

/** More are not stored with a team. */
const MOST_PLAYERS = 100;

/** Who plays for the club at the moment; undefined leaves the stored squad as it is. */
async function squadOf(clubId: string): Promise<RosterPlayer[] | undefined> {
  try {
    const members = await MembershipManager.getRoster(clubId);
    if (!members?.length) return undefined;
    return members.slice(0, MOST_PLAYERS).map((member) => ({
      id: member.profiles?.id ?? member.user_id,
      name: member.profiles?.display_name || member.profiles?.username || member.display_name || '',
      number: member.jersey_number ?? '',
      position: member.position ?? '',
      photo_url: member.profiles?.avatar_url ?? member.photo_url ?? null,
    }));
  } catch (error) {
    log.error('Failed to load roster from club:', error);
    return undefined;
  }
}

const look = ({ name, short_name, color1, player_count }: SportTeam): RowLook => ({
  title: short_name ? `${name} (${short_name})` : name,
  dot: color1 ?? undefined,
  lines: [[!!player_count && `${player_count} player${player_count === 1 ? '' : 's'} rostered`]],
});

/** Who takes part: teams, or athletes who compete by themselves. */
export function TeamsTab({ day }: OfMatchDay) {
  const { event, sport, meta, teams, fixtures, reload } = day;
  const [club, setClub] = useState<LinkedClub | null>(null);
  const [hadClub, setHadClub] = useState(false);
  const isTeam = meta.team_sport;
  const noun = nounOf(meta);

  const linked = async () => ({
    club_id: club?.id ?? null,
    ...(club && { logo_url: club.logo_url, players: (await squadOf(club.id)) as never }),
  });
  const rows = useRowEditor({
    eventId: event.id,
    store: {
      create: async (eventId, fields) =>
        TeamManager.create(eventId, { ...fields, ...(await linked()) }, sport),
      // Somebody else may link a club while a name is corrected here.
      update: async (id, fields) =>
        TeamManager.update(id, { ...fields, ...((club || hadClub) && (await linked())) }),
      delete: TeamManager.delete,
    },
    reload,
    words: {
      added: `${noun} added`,
      updated: `${noun} updated`,
      removal: {
        title: `Remove ${noun}`,
        message: `Remove this ${noun.toLowerCase()} from the event?${fixtures.value?.length ? ' Its fixtures go too, and the table is counted without them.' : ''}`,
        action: 'Remove',
      },
    },
    fields: [
      {
        key: 'name',
        label: `${noun} Name *`,
        placeholder: `${noun} name`,
        required: `Enter ${isTeam ? 'a team' : 'an athlete'} name`,
      },
      { key: 'short_name', label: 'Short Name', placeholder: 'ZCO', most: 12 },
    ],
  });
  const editor = {
    ...rows,
    add() {
      setClub(null);
      rows.add();
    },
    edit(row: { id: string }) {
      const team = row as SportTeam;
      setHadClub(!!team.club_id);
      setClub(team.club_id ? { id: team.club_id, name: team.name, logo_url: team.logo_url } : null);
      rows.edit(row);
    },
  };
  const link = (found: LinkedClub | null) => {
    setClub(found);
    if (!found) return;
    editor.change('name', found.name);
    editor.change('short_name', found.short_name || found.name.slice(0, 3).toUpperCase());
  };

  return (
    <EditableList
      title={isTeam ? 'Teams' : 'Athletes'}
      list={teams}
      editor={editor}
      look={look}
      add="Add"
      sheet={{
        title: `${editor.isNew ? 'Add' : 'Edit'} ${noun}`,
        saveLabel: `Save ${noun}`,
        below: isTeam ? { short_name: <ClubLink club={club} onLink={link} /> } : {},
      }}
      empty={[meta.icon, isTeam ? 'No teams yet — add your first' : 'No athletes yet — add your first']}
    />
  );
}
