/*
 * Lists the reviews it is given, in their given order, or a single line of encouragement if there
 * are none. Each entry has a line with name, stars and possibly a report button, and below it the
 * quoted comment with its date.
 */
import { StyleSheet, View } from 'react-native';
import { shortDate } from '../../core/time/dates';
import { localDay } from '../../core/time/time';
import type { ProviderStats } from '../../data/business/analyticsManager';
import { ReportButton } from '../../eventkit/ReportButton';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { StarRating } from '../../ui/Stars';
import { Text } from '../../ui/Text';

/**
 * Keeps no state and neither sorts nor shortens the list; whoever fills recentReviews decides on
 * order and length. Ids must be unique, as they serve as React keys.
 */
export function ProviderReviews({ reviews }: { reviews: ProviderStats['recentReviews'] }) {
  const colors = useColors();
  // The dividing line belongs to the top of an entry and is left out at index 0, so three reviews
  // get two lines. A review without a username is credited to a client in general, and the report
  // button is there only if there is a comment to report. The date is nested in the comment's text
  // so that it flows on behind the last word.
  return (
    <View style={styles.section}>
      <Text variant="over" role="heading">
        RECENT FEEDBACK
      </Text>
      {reviews.length === 0 && (
        <Text variant="cardBody" color="muted">
          No reviews yet. Complete gigs to earn feedback!
        </Text>
      )}
      {reviews.map(({ id, username, rating, comment, created_at }, index) => (
        <View
          key={id}
          role="article"
          style={[styles.review, index > 0 && { borderTopWidth: 1, borderTopColor: colors.line }]}
        >
          <View style={styles.line}>
            <Text variant="row" color="primaryInk" numberOfLines={1} style={styles.name}>
              {username ? `@${username}` : 'A client'}
            </Text>
            <StarRating count={rating} size={14} />
            {!!comment && (
              <ReportButton
                kind="feedback"
                id={id}
                subject={`review by ${username ? `@${username}` : 'a client'}`}
              />
            )}
          </View>
          <Text variant="cardBody" style={styles.comment}>
            {`“${comment ?? ''}” `}
            <Text variant="caption">{shortDate(localDay(created_at), { year: true })}</Text>
          </Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  section: { gap: SPACING.sm, marginTop: SPACING.sm },
  review: { gap: 2, paddingVertical: ROW_GAP },
  line: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  name: { flex: 1, minWidth: 0 },
  comment: { fontStyle: 'italic' },
});
