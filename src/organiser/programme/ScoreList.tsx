import { StyleSheet } from 'react-native';
import { type ContestTeam, type JudgeScore, JudgeScoreManager } from '../../data/events/night/contest';
import type { Event } from '../../data/records';
import { scoreColour } from '../../eventkit/scoreColour';
import { useRoles } from '../../theme';
import { EditableList } from '../../ui/form/EditableList';
import type { RowLook } from '../../ui/form/EditableRow';
import { optionsOf } from '../../ui/form/fields';
import { useRowEditor } from '../../ui/form/useRowEditor';
import type { LoadState } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { faultOfScore, highestOf, percentOf, scoreOf } from './scores';

const SCORE_CRITERIA = ['Innovation', 'Execution', 'Design', 'Presentation', 'Impact', 'Technicality'];
const MISSING = 'Fill in all required fields';

interface ScoreListProps {
  event: Event;
  /** Undefined until they were read. */
  teams?: ContestTeam[];
  scores: { state: LoadState; value?: JudgeScore[]; reload: () => void };
}

/** Every score that was given, the newest first. */
export function ScoreList({ event, teams, scores }: ScoreListProps) {
  const nameOf = (teamId: string | null) => teams?.find(({ id }) => id === teamId)?.name;
  const editor = useRowEditor({
    eventId: event.id,
    store: {
      create: (eventId, { participant_id, score, max_score, notes, ...given }) =>
        JudgeScoreManager.submit(eventId, {
          ...given,
          participant_id,
          participant_name: nameOf(participant_id),
          score: scoreOf(score),
          max_score: highestOf(max_score),
          notes: notes.trim() || null,
        }),
      delete: JudgeScoreManager.delete,
    },
    reload: scores.reload,
    keepsForm: (id) => !scores.value?.some((given) => given.id === id),
    check: ({ score, max_score }) => faultOfScore(score, max_score),
    words: {
      added: 'Score submitted',
      removal: { title: 'Delete', message: 'Remove this score?', action: 'Delete' },
      notRemoved: 'Failed to delete score',
    },
    fields: [
      {
        kind: 'choice',
        key: 'participant_id',
        label: 'TEAM *',
        options: teams?.map(({ id, name }) => ({ key: id, label: name })) ?? [],
        required: MISSING,
      },
      {
        kind: 'choice',
        key: 'category',
        label: 'CATEGORY *',
        options: optionsOf(SCORE_CRITERIA),
        required: MISSING,
      },
      {
        key: 'score',
        label: 'Score *',
        placeholder: '0',
        keyboard: 'decimal-pad',
        half: true,
        required: MISSING,
      },
      {
        key: 'max_score',
        label: 'Out of',
        placeholder: '10',
        keyboard: 'decimal-pad',
        half: true,
        start: '10',
      },
      {
        key: 'notes',
        label: 'Notes (optional)',
        placeholder: 'Feedback for the team…',
        multiline: true,
      },
    ],
  });
  const look = (given: JudgeScore): RowLook => {
    // A team may have been renamed since.
    const team = nameOf(given.participant_id) || given.participant_name || 'Team';
    const by = `by ${given.judge_name ?? 'Judge'}`;
    return {
      title: team,
      name: ['score of', team, given.category && `for ${given.category}`, by].filter(Boolean).join(' '),
      lines: [[given.category && { text: given.category, tone: 'accent' }, by]],
      note: given.notes,
      end: <Points {...given} />,
    };
  };
  return (
    <EditableList
      title="Judge Scores"
      list={scores}
      editor={editor}
      look={look}
      canEdit={false}
      add="Submit Score"
      sheet={{
        title: 'Submit Score',
        saveLabel: 'Submit Score',
        below: { participant_id: teams?.length === 0 && <Text variant="caption">Add a team first.</Text> },
      }}
    />
  );
}

function Points({ score, max_score }: Pick<JudgeScore, 'score' | 'max_score'>) {
  const roles = useRoles();
  return (
    <Text variant="caption">
      <Text variant="number" color={roles.ink(scoreColour(percentOf(score, max_score)) ?? roles.text)}>
        {score}
      </Text>
      <Text variant="caption" style={styles.outOf}>
        /{max_score || 10}
      </Text>
    </Text>
  );
}

const styles = StyleSheet.create({ outOf: { fontSize: 14 } });
