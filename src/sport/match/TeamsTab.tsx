/*
 * Manages an event's teams or athletes through `useRowEditor`, and adds a club link that the
 * editor's own fields don't cover. The link is kept in local state next to the form: opening a row
 * sets it, the club field changes it, and the store functions read it when saving. A linked club
 * also supplies the logo and the squad.
 */
import { useState } from 'react';
import { log } from '../../core/log';
import { MembershipManager } from '../../data/sport/membershipManager';
import { type RosterPlayer, type SportTeam, TeamManager } from '../../data/sport/teams';
import { EditableList } from '../../ui/form/EditableList';
import type { RowContent } from '../../ui/form/EditableRow';
import { useRowEditor } from '../../ui/form/useRowEditor';
import { ClubLinkField, type LinkedClub } from './ClubLinkField';
import { participantNoun } from './matchRounds';
import type { MatchDayTabProps } from './useMatchDay';

/** Maximum number of players stored with a team. */
const MAX_PLAYERS = 100;

/** Returns the club's current players, or undefined to keep the stored squad. */
async function readSquad(clubId: string): Promise<RosterPlayer[] | undefined> {
  // An empty roster and a failed request both end in undefined, so the team can still be saved and
  // linked without a squad.
  try {
    const members = await MembershipManager.getRoster(clubId);
    if (!members?.length) return undefined;
    // Profile data wins over the membership's own fields. Names use `||` to skip empty strings
    // too, whereas `??` keeps a jersey number of 0.
    return members.slice(0, MAX_PLAYERS).map((member) => ({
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

const teamRowContent = ({ name, short_name, color1, player_count }: SportTeam): RowContent => ({
  title: short_name ? `${name} (${short_name})` : name,
  dot: color1 ?? undefined,
  lines: [[!!player_count && `${player_count} player${player_count === 1 ? '' : 's'} rostered`]],
});

/** List of teams, or of athletes in individual sports. */
export function TeamsTab({ day }: MatchDayTabProps) {
  const { event, sport, meta, teams, fixtures, reload } = day;
  const [club, setClub] = useState<LinkedClub | null>(null);
  // Tells a removed link from one that never existed. A team opened with a club and then unlinked
  // sends `club_id: null`; a team that had none leaves the club out of the update.
  const [hadLinkedClub, setHadLinkedClub] = useState(false);
  const isTeam = meta.team_sport;
  const noun = participantNoun(meta);

  // Reads the squad at saving time, so any save with a club set refreshes the players, even if
  // only the name was edited. Without a club, only `club_id: null` is returned, and logo and
  // players aren't touched.
  const linked = async () => ({
    club_id: club?.id ?? null,
    ...(club && { logo_url: club.logo_url, players: (await readSquad(club.id)) as never }),
  });
  const rows = useRowEditor({
    eventId: event.id,
    store: {
      create: async (eventId, fields) =>
        TeamManager.create(eventId, { ...fields, ...(await linked()) }, sport),
      // Send the club only if it was changed here: another user may have linked one in the meantime.
      update: async (id, fields) =>
        TeamManager.update(id, { ...fields, ...((club || hadLinkedClub) && (await linked())) }),
      delete: TeamManager.delete,
    },
    reload,
    messages: {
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
      { key: 'short_name', label: 'Short Name', placeholder: 'ZCO', maxCharacters: 12 },
    ],
  });
  // Wraps the row editor so that the club state is set whenever a form opens; everything else
  // passes through.
  const editor = {
    ...rows,
    add() {
      // Drops the club of a previously opened team, which would otherwise be saved with the new
      // one.
      setClub(null);
      rows.add();
    },
    edit(row: { id: string }) {
      const team = row as SportTeam;
      setHadLinkedClub(!!team.club_id);
      // The club itself isn't loaded here, so the team's own name and logo stand in for it; saving
      // unchanged sends the same logo back.
      setClub(team.club_id ? { id: team.club_id, name: team.name, logo_url: team.logo_url } : null);
      rows.edit(row);
    },
  };
  // Linking overwrites both name fields, and a club without a short name gets its first three
  // letters, "Eastside" giving "EAS". Unlinking leaves the texts as they are.
  const link = (linkedClub: LinkedClub | null) => {
    setClub(linkedClub);
    if (!linkedClub) return;
    editor.change('name', linkedClub.name);
    editor.change('short_name', linkedClub.short_name || linkedClub.name.slice(0, 3).toUpperCase());
  };

  return (
    <EditableList
      title={isTeam ? 'Teams' : 'Athletes'}
      list={teams}
      editor={editor}
      contentOf={teamRowContent}
      add="Add"
      sheet={{
        title: `${editor.isNew ? 'Add' : 'Edit'} ${noun}`,
        saveLabel: `Save ${noun}`,
        below: isTeam ? { short_name: <ClubLinkField club={club} onLink={link} /> } : {},
      }}
      empty={[meta.icon, isTeam ? 'No teams yet — add your first' : 'No athletes yet — add your first']}
    />
  );
}
