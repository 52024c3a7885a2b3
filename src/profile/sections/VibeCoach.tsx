/*
 * Offers a collapsed section in which the user can ask for a report on their activity. Opening the
 * page requests nothing here: the button calls the engine, the result goes into state, and a
 * second component lays it out as figures, an insight, numbered tips and a milestone. A report
 * stays until a newer one replaces it.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showToast } from '../../core/toast';
import type { BehaviorAnalysis } from '../../data/ranking/behavior';
import { BehavioralEngine } from '../../data/ranking/behavioralEngine';
import { useAuth } from '../../shell/session/useAuth';
import type { ProfileSlotProps } from '../../shell/slots';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { CollapsibleSection } from '../../ui/CollapsibleSection';
import { StatRow } from '../../ui/StatRow';
import { Text } from '../../ui/Text';

const TREND_ARROWS = { up: '↑', down: '↓', flat: '→' };

/** Advice based on the user's activity this week, fetched on request. */
export default function VibeCoach({ userId }: ProfileSlotProps) {
  const { profile } = useAuth();
  // Null until the first successful request. It also chooses between the prompt and the report,
  // and between the two button labels.
  const [report, setReport] = useState<BehaviorAnalysis | null>(null);
  const [isLoading, setLoading] = useState(false);

  const requestReport = async () => {
    setLoading(true);
    // A rejection is turned into null, so the code below still runs and the button does not stay
    // busy after a failure.
    const newReport = await BehavioralEngine.analyze(userId, profile).catch(() => null);
    // A failed refresh only shows the message and leaves the previous report on screen.
    if (newReport) setReport(newReport);
    else showToast('Your tips could not be loaded. Check your connection and try again.', 'error');
    setLoading(false);
  };

  return (
    <CollapsibleSection title="Voru Coach" icon="compass" defaultOpen={false}>
      {report ? (
        <CoachReport {...report} />
      ) : (
        <Text variant="cardBody" color="muted">
          Tap "Get Tips" for personalised coaching based on your activity.
        </Text>
      )}
      <Button kind="soft" label={report ? 'Refresh' : 'Get Tips'} busy={isLoading} onPress={requestReport} />
    </CollapsibleSection>
  );
}

/**
 * Receives the report spread into props. The sign of the percentage is dropped because the arrow
 * carries it: direction "down" with -12 reads "↓ 12%". The !! turns an empty insight or milestone
 * into false, since React Native does not accept a bare string inside a View. Tips use their own
 * text as key, so they have to differ from each other.
 */
function CoachReport({ trend, cohort, decay_score, insight, tips, next_milestone }: BehaviorAnalysis) {
  const colors = useColors();
  // A flat trend has no colour here; undefined leaves the choice to StatRow.
  const colour = { up: colors.success, down: colors.danger, flat: undefined }[trend.direction];
  return (
    <>
      <StatRow
        stats={[
          {
            label: 'vs last week',
            value: `${TREND_ARROWS[trend.direction]} ${Math.abs(trend.pct)}%`,
            color: colour,
          },
          { label: cohort.label, value: `${cohort.percentile}th %ile` },
          { label: 'momentum', value: decay_score.toFixed(1) },
        ]}
      />
      {!!insight && <Text variant="cardBody">{insight}</Text>}
      {tips.map((tip, index) => (
        <View key={tip} style={[styles.tip, { backgroundColor: colors.fill }]}>
          <View style={[styles.number, { backgroundColor: colors.primary }]}>
            <Text variant="small" color="onPrimary">
              {index + 1}
            </Text>
          </View>
          <Text variant="cardBody" style={styles.words}>
            {tip}
          </Text>
        </View>
      ))}
      {!!next_milestone && <Text variant="row">🎯 {next_milestone}</Text>}
    </>
  );
}

const styles = StyleSheet.create({
  tip: { flexDirection: 'row', gap: ROW_GAP, padding: ROW_GAP, borderRadius: RADIUS.input },
  number: { width: 22, height: 22, borderRadius: 11, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, minWidth: 0, paddingTop: SPACING.xs / 4 },
});
