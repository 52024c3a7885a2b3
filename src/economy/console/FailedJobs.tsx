/*
 * Reads the failed background jobs and lists each with its message and age, or offers a retry if
 * the read itself fails.
 */
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { timeAgo } from '../../core/time/ago';
import { getFailedJobs } from '../../data/economy/failedJobs';
import { useRead } from '../../data/kit/useRead';
import { RADIUS, SPACING, useColors } from '../../theme';
import { InlineError } from '../../ui/InlineError';
import { Text } from '../../ui/Text';

/** Errors of the backend's scheduled jobs; renders nothing if all of them work. */
export function FailedJobs() {
  const colors = useColors();
  // One value serves the whole list, so all ages are counted from the same moment.
  const now = Number(useMinute());
  // Until a value has arrived the list counts as empty, so nothing is drawn while loading.
  const { value: jobs = [], state, reload } = useRead('failed jobs', getFailedJobs);
  // Must come before the check for an empty list, or a failed read without a value would look like
  // no failed jobs.
  if (state === 'error') return <InlineError title="Background jobs unavailable" onRetry={reload} />;
  if (!jobs.length) return null;
  const ink = colors.softInk(colors.danger);
  // Prefix and underscores are dropped from the label: 'job app.send_mail' is shown as 'send
  // mail'.
  return (
    <View
      role="region"
      aria-label="Failed background jobs"
      style={[styles.card, { backgroundColor: colors.soft(colors.danger) }]}
    >
      <Text variant="over" color={ink}>
        FAILED BACKGROUND JOBS
      </Text>
      {jobs.map(({ label, message, created_at }) => (
        <View key={label}>
          <Text variant="label" color={ink}>
            {`${label?.replace(/^job (app\.|public\.)?/, '').replaceAll('_', ' ')} · ${timeAgo(created_at, now)}`}
          </Text>
          <Text variant="small" color={ink}>
            {message}
          </Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: RADIUS.input, padding: SPACING.md, gap: SPACING.sm },
});
