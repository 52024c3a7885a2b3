/*
 * Shows a folded coaching section that asks for an analysis only when its button is pressed. The
 * answer lands in local state, and its presence decides between the prompt and the report, and
 * between the two button labels. The component holds the report nowhere else, so a fresh mount
 * starts with the prompt again.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { tell } from '../../core/tell';
import type { BehaviorAnalysis } from '../../data/ranking/behavior';
import { BehavioralEngine } from '../../data/ranking/behavioralEngine';
import { useAuth } from '../../shell/session/useAuth';
import type { OwnSection } from '../../shell/slots';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { CollapsibleSection } from '../../ui/CollapsibleSection';
import { StatRow } from '../../ui/StatRow';
import { Text } from '../../ui/Text';

/**
 * Looked up by the direction of the trend, as is the colour table in Report; a further direction
 * needs an entry in both.
 */
const ARROWS = { up: '↑', down: '↓', flat: '→' };

/** Advice out of what the signed-in person did this week, when they ask for it. */
export default function VibeCoach({ userId }: OwnSection) {
  const { profile } = useAuth();
  const [report, setReport] = useState<BehaviorAnalysis | null>(null);
  const [isLoading, setLoading] = useState(false);

  const ask = async () => {
    setLoading(true);
    // A rejected call is turned into null, so failure runs through the same branch as a missing
    // answer and the line that ends the loading state is still reached.
    const answer = await BehavioralEngine.analyze(userId, profile).catch(() => null);
    // Only a real answer replaces the report. When a refresh fails, the earlier tips stay on
    // screen beside the error message.
    if (answer) setReport(answer);
    else tell('Your tips could not be loaded. Check your connection and try again.', 'error');
    setLoading(false);
  };

  return (
    <CollapsibleSection title="Voru Coach" icon="compass" defaultOpen={false}>
      {report ? (
        <Report {...report} />
      ) : (
        <Text variant="cardBody" color="muted">
          Tap "Get Tips" for personalised coaching based on your activity.
        </Text>
      )}
      <Button kind="soft" label={report ? 'Refresh' : 'Get Tips'} busy={isLoading} onPress={ask} />
    </CollapsibleSection>
  );
}

/**
 * The fields of the analysis arrive spread as props. An empty insight or milestone draws nothing,
 * and each tip's own text is its key, so the tips in one report have to differ from each other.
 */
function Report({ trend, cohort, decay_score, insight, tips, next_milestone }: BehaviorAnalysis) {
  const roles = useRoles();
  // A flat trend has no colour of its own. The arrow carries the sign, which is why the percentage
  // is shown without it: direction down with pct -12 reads "↓ 12%".
  const colour = { up: roles.success, down: roles.danger, flat: undefined }[trend.direction];
  return (
    <>
      <StatRow
        stats={[
          {
            label: 'vs last week',
            value: `${ARROWS[trend.direction]} ${Math.abs(trend.pct)}%`,
            color: colour,
          },
          { label: cohort.label, value: `${cohort.percentile}th %ile` },
          { label: 'momentum', value: decay_score.toFixed(1) },
        ]}
      />
      {!!insight && <Text variant="cardBody">{insight}</Text>}
      {tips.map((tip, at) => (
        <View key={tip} style={[styles.tip, { backgroundColor: roles.fill }]}>
          <View style={[styles.number, { backgroundColor: roles.primary }]}>
            <Text variant="small" color="onPrimary">
              {at + 1}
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

/**
 * The radius of 11 is half of the 22 point side, which makes the number's background a circle.
 */
const styles = StyleSheet.create({
  tip: { flexDirection: 'row', gap: ROW_GAP, padding: ROW_GAP, borderRadius: RADIUS.input },
  number: { width: 22, height: 22, borderRadius: 11, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, minWidth: 0, paddingTop: SPACING.xs / 4 },
});
