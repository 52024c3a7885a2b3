import { StyleSheet } from 'react-native';
import { type ContestTeam, type JudgeScore, JudgeScoreManager } from '../../data/events/night/contest';
import type { Event } from '../../data/records';
import { scoreColor } from '../../eventkit/scoreColor';
import { useColors } from '../../theme';
import { EditableList } from '../../ui/form/EditableList';
import type { RowContent } from '../../ui/form/EditableRow';
import { optionsOf } from '../../ui/form/formFields';
import { useRowEditor } from '../../ui/form/useRowEditor';
import type { LoadState } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { findScoreProblem, parseMaxScore, parseScore, scorePercentage } from './judgeScores';

const SCORE_CRITERIA = ['Innovation', 'Execution', 'Design', 'Presentation', 'Impact', 'Technicality'];
const MISSING_FIELDS_TEXT = 'Fill in all required fields';

interface JudgeScoreListProps {
  event: Event;
  /** Undefined while loading. */
  teams?: ContestTeam[];
  scores: { state: LoadState; value?: JudgeScore[]; reload: () => void };
}

export function JudgeScoreList({ event, teams, scores }: JudgeScoreListProps) {
  const nameOf = (teamId: string | null) => teams?.find(({ id }) => id === teamId)?.name;
  const editor = useRowEditor({
    eventId: event.id,
    store: {
      create: (eventId, { participant_id, score, max_score, notes, ...otherFields }) =>
        JudgeScoreManager.submit(eventId, {
          ...otherFields,
          participant_id,
          participant_name: nameOf(participant_id),
          score: parseScore(score),
          max_score: parseMaxScore(max_score),
          notes: notes.trim() || null,
        }),
      delete: JudgeScoreManager.delete,
    },
    reload: scores.reload,
    keepsForm: (id) => !scores.value?.some((judgeScore) => judgeScore.id === id),
    check: ({ score, max_score }) => findScoreProblem(score, max_score),
    messages: {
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
        required: MISSING_FIELDS_TEXT,
      },
      {
        kind: 'choice',
        key: 'category',
        label: 'CATEGORY *',
        options: optionsOf(SCORE_CRITERIA),
        required: MISSING_FIELDS_TEXT,
      },
      {
        key: 'score',
        label: 'Score *',
        placeholder: '0',
        keyboard: 'decimal-pad',
        isHalfWidth: true,
        required: MISSING_FIELDS_TEXT,
      },
      {
        key: 'max_score',
        label: 'Out of',
        placeholder: '10',
        keyboard: 'decimal-pad',
        isHalfWidth: true,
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
  const scoreRowContent = (judgeScore: JudgeScore): RowContent => {
    // The team may have been renamed since.
    const team = nameOf(judgeScore.participant_id) || judgeScore.participant_name || 'Team';
    const by = `by ${judgeScore.judge_name ?? 'Judge'}`;
    return {
      title: team,
      name: ['score of', team, judgeScore.category && `for ${judgeScore.category}`, by]
        .filter(Boolean)
        .join(' '),
      lines: [[judgeScore.category && { text: judgeScore.category, tone: 'accent' }, by]],
      note: judgeScore.notes,
      end: <ScoreValue {...judgeScore} />,
    };
  };
  return (
    <EditableList
      title="Judge Scores"
      list={scores}
      editor={editor}
      contentOf={scoreRowContent}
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

function ScoreValue({ score, max_score }: Pick<JudgeScore, 'score' | 'max_score'>) {
  const colors = useColors();
  return (
    <Text variant="caption">
      <Text variant="number" color={colors.ink(scoreColor(scorePercentage(score, max_score)) ?? colors.text)}>
        {score}
      </Text>
      <Text variant="caption" style={styles.outOf}>
        /{max_score || 10}
      </Text>
    </Text>
  );
}

const styles = StyleSheet.create({ outOf: { fontSize: 14 } });
