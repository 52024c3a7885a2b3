/*
 * Shows one of the owner's surveys with a switch, a summary line and its results. Choice answers
 * become bars, free-text answers become quoted lines, and long lists are cut until expanded. The
 * current time feeds both the summary and the ended state, so the two agree.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import type { OwnSurvey } from '../../data/business/surveys';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { SeeMoreButton } from '../../ui/SeeMoreButton';
import { Text } from '../../ui/Text';
import { ToggleRow } from '../../ui/ToggleRow';
import { ResultsBar } from './ResultsBar';
import { isSurveyOver, surveySummaryOf } from './surveySummary';

/**
 * With 8 results, 6 are shown and the button is told that 2 are hidden.
 */
const MAX_RESULTS = 6;

interface SurveyRowProps {
  survey: OwnSurvey;
  /** Draws a separator above the row. */
  hasSeparator: boolean;
  onToggle: (isActive: boolean) => void;
}

export function SurveyRow({ survey, hasSeparator, onToggle }: SurveyRowProps) {
  const colors = useColors();
  const [isOpen, setOpen] = useState(false);
  const now = useMinute();
  const { question, answer_type, answers, results, is_active, is_taken_down } = survey;
  // A survey that was taken down or has run out can't be switched. Its switch shows off, even if
  // the survey is still stored as active.
  const isEnded = is_taken_down || isSurveyOver(survey, now);
  const visibleResults = isOpen ? results : results.slice(0, MAX_RESULTS);
  // A bar leads if it has as many votes as the first result, which relies on the results arriving
  // with the most votes first; tied options lead together. A missing respondent count becomes 0,
  // for which the bar shows 0%. Identical free-text answers appear once, with their count in
  // brackets from two on.
  return (
    <View
      role="listitem"
      style={[styles.row, hasSeparator && { borderTopWidth: 1, borderColor: colors.line }]}
    >
      <ToggleRow
        title={question}
        caption={surveySummaryOf(survey, now)}
        value={is_active && !isEnded}
        disabled={isEnded}
        onChange={onToggle}
      />
      {visibleResults.map(({ answer, votes }) =>
        answer_type === 'text' ? (
          <Text key={answer} style={[styles.said, { borderColor: colors.tintLine }]}>
            {votes > 1 ? `${answer} (${votes})` : answer}
          </Text>
        ) : (
          <ResultsBar
            key={answer}
            option={answer}
            votes={votes}
            total={answers ?? 0}
            isLeading={votes === results[0].votes}
          />
        ),
      )}
      <SeeMoreButton
        hiddenCount={results.length - MAX_RESULTS}
        isOpen={isOpen}
        onToggle={() => setOpen(!isOpen)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { gap: ROW_GAP, paddingVertical: ROW_GAP },
  said: { borderLeftWidth: 2, paddingLeft: SPACING.sm },
});
