import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import type { OwnSurvey } from '../../data/business/surveys';
import { ROW_GAP, SPACING, useRoles } from '../../theme';
import { SeeMore } from '../../ui/SeeMore';
import { Text } from '../../ui/Text';
import { ToggleRow } from '../../ui/ToggleRow';
import { ResultsBar } from './ResultsBar';
import { factsOf, isOver } from './surveyFacts';

const SHOWN = 6;

interface SurveyRowProps {
  survey: OwnSurvey;
  /** A line above it. */
  line: boolean;
  onToggle: (isActive: boolean) => void;
}

/** One question: whether it runs, and what people said. */
export function SurveyRow({ survey, line, onToggle }: SurveyRowProps) {
  const roles = useRoles();
  const [isOpen, setOpen] = useState(false);
  const now = useMinute();
  const { question, answer_type, answers, results, is_active, is_taken_down } = survey;
  const isEnded = is_taken_down || isOver(survey, now);
  const shown = isOpen ? results : results.slice(0, SHOWN);
  return (
    <View role="listitem" style={[styles.row, line && { borderTopWidth: 1, borderColor: roles.line }]}>
      <ToggleRow
        title={question}
        caption={factsOf(survey, now)}
        value={is_active && !isEnded}
        disabled={isEnded}
        onChange={onToggle}
      />
      {shown.map(({ answer, votes }) =>
        answer_type === 'text' ? (
          <Text key={answer} style={[styles.said, { borderColor: roles.tintLine }]}>
            {votes > 1 ? `${answer} (${votes})` : answer}
          </Text>
        ) : (
          <ResultsBar
            key={answer}
            answer={answer}
            votes={votes}
            total={answers ?? 0}
            isLeading={votes === results[0].votes}
          />
        ),
      )}
      <SeeMore more={results.length - SHOWN} isOpen={isOpen} onToggle={() => setOpen(!isOpen)} />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { gap: ROW_GAP, paddingVertical: ROW_GAP },
  said: { borderLeftWidth: 2, paddingLeft: SPACING.sm },
});
