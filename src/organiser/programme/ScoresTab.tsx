import { View } from 'react-native';
import { type ContestTeam, HackTeamManager, JudgeScoreManager } from '../../data/events/night/contest';
import { useRead } from '../../data/kit/useRead';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { SPACING } from '../../theme';
import { EditableList } from '../../ui/form/EditableList';
import type { RowContent } from '../../ui/form/EditableRow';
import { useRowEditor } from '../../ui/form/useRowEditor';
import { JudgeScoreList } from './JudgeScoreList';
import type { ProgrammeTabProps } from './programmeTabs';

const teamRowContent = ({ name, project_title }: ContestTeam): RowContent => ({
  title: name,
  lines: [[project_title]],
});

/** Teams of a contest and their judge scores. */
export function ScoresTab({ event }: ProgrammeTabProps) {
  const teams = useRead(event.id, () => HackTeamManager.list(event.id));
  const scores = useRead(event.id, () => JudgeScoreManager.list(event.id));
  // Refetch both lists: deleting a team also deletes its scores.
  const reload = () => {
    teams.reload();
    scores.reload();
  };
  useEventBroadcasts(event.id, 'scores', reload);
  const editor = useRowEditor({
    eventId: event.id,
    store: HackTeamManager,
    reload,
    messages: {
      added: 'Team added',
      removal: {
        title: 'Remove Team',
        message: 'Remove this team? All its scores will be deleted too.',
        action: 'Remove',
      },
    },
    fields: [
      { key: 'name', label: 'Team Name *', placeholder: 'Team name', required: 'Enter a team name' },
      { key: 'project_title', label: 'Project Title', placeholder: 'What they are building' },
    ],
  });
  return (
    <View style={{ gap: SPACING.lg }}>
      <EditableList
        title="Teams"
        list={teams}
        editor={editor}
        contentOf={teamRowContent}
        add="Add"
        isQuiet
        sheet={{ title: editor.isNew ? 'Add Team' : 'Edit Team' }}
        empty={['🏆', 'No teams to score yet']}
      />
      <JudgeScoreList event={event} teams={teams.value} scores={{ ...scores, reload }} />
    </View>
  );
}
