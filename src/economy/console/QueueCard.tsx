/*
 * Presents a single case from moderation: what was reported, how often and why, next to the
 * controls for deciding it. Everything shown is derived from the props on each render, and presses
 * are only handed to the parent. The outcome prop therefore controls the whole card: it switches
 * the buttons off and finally replaces them.
 */
import type { Ref } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useToday } from '../../core/hooks/useMinute';
import { shortDate } from '../../core/time/dates';
import { clockText, localDay } from '../../core/time/time';
import type { Decision, ModerationItem } from '../../data/people/moderation';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { useColumn } from '../../ui/Column';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { Outcome } from './useQueue';

/**
 * Lookups may miss: the place of use falls back to 'message-square', so an unknown type still has
 * an icon.
 */
const ICONS: Record<string, string> = {
  event: 'calendar',
  reel: 'film',
  user: 'user',
  photo: 'image',
  moment: 'image',
  story: 'image',
};
/** From this width on the buttons stand beside the words. */
const BESIDE_FROM = 560;

/**
 * Both sides of the comparison are days in local form, not moments, so the time of day plays no
 * part in it. A start later on the current day reads 'today' plus the clock time, one on another
 * day reads its short date with the weekday.
 */
function whenOf(startsAt: string, today: string) {
  const day = localDay(startsAt);
  const name = day === today ? 'today' : shortDate(day, { weekday: true });
  return `${name} ${clockText(startsAt)}`;
}

/** What those who complained have written. */
export const quoted = (details: string) => `“${details.replaceAll('\n', '”\n“')}”`;

interface Props {
  item: ModerationItem;
  /**
   * Undefined leaves both buttons active. 'deciding' switches them off, and any other value is
   * itself printed as the result.
   */
  outcome?: Outcome;
  /** The part that opens the content. */
  ref: Ref<ViewInstance>;
  /**
   * Stays available while a decision is being made and stops once there is a result.
   */
  onOpen: () => void;
  /**
   * Receives 'restore' or 'remove', and cannot fire again while an outcome is set.
   */
  onDecide: (action: Decision) => void;
}

/**
 * The parent's ref lands on the part that can be pressed, so focusing it lets the user open the
 * content at once.
 */
export function QueueCard({ item, outcome, ref, onOpen, onDecide }: Props) {
  const roles = useRoles();
  const today = useToday();
  // At exactly 560 the card is already a row; below that the buttons move under the words.
  const isBeside = useColumn() >= BESIDE_FROM;
  // Each line of details gets its own quotation marks, since every line break closes one quotation
  // and opens the next: two lines make two quotations.
  const { type, label, reports, reasons, details, startsAt } = item;
  // Keeps the two later stages apart: a running decision only blocks the buttons, a finished one
  // also fades the content, stops it from opening and shows the result.
  const isDecided = !!outcome && outcome !== 'deciding';
  // Only exactly 1 takes the singular: '1 report', but '0 reports' and '3 reports'.
  const said = `${reports} report${reports === 1 ? '' : 's'}`;
  // Items without a start time show the label alone, with no separator after it.
  const what = startsAt ? `${label} · ${whenOf(startsAt, today)}` : label;
  // Empty reasons or details are filtered from the spoken label and draw no line of their own. The
  // spoken label is not shortened, unlike the visible words.
  return (
    <View
      style={[
        styles.card,
        isBeside && styles.beside,
        { backgroundColor: roles.surface, borderColor: roles.line },
      ]}
    >
      <PressableScale
        ref={ref}
        accessibilityLabel={[type, said, what, reasons, details].filter(Boolean).join(', ')}
        accessibilityHint="Opens it"
        scaleTo={0.98}
        disabled={isDecided}
        onPress={onOpen}
        style={[styles.what, isBeside && styles.wide, isDecided && styles.faded]}
      >
        <View style={[styles.sign, { backgroundColor: roles.tint }]}>
          <Icon name={ICONS[type] ?? 'message-square'} size={20} color="primaryInk" />
        </View>
        <View style={styles.fill}>
          <View style={styles.line}>
            <Text variant="over" color="primaryInk">
              {type}
            </Text>
            <Text variant="small" color={roles.ink(roles.danger)}>
              {said}
            </Text>
          </View>
          <Text variant="row" numberOfLines={2}>
            {what}
          </Text>
          {!!reasons && <Text variant="caption">{reasons}</Text>}
          {!!details && (
            <Text variant="caption" color="text" numberOfLines={6}>
              {quoted(details)}
            </Text>
          )}
        </View>
      </PressableScale>
      <View style={styles.buttons}>
        {isDecided ? (
          <View role="status" style={styles.outcome}>
            <Icon name="check" size={16} color="muted" />
            <Text variant="label" color="muted">
              {outcome}
            </Text>
          </View>
        ) : (
          <>
            <Button
              kind="soft"
              color={roles.success}
              label="RESTORE"
              accessibilityLabel={`Restore ${label}`}
              disabled={!!outcome}
              onPress={() => onDecide('restore')}
              style={styles.button}
            />
            <Button
              kind="soft"
              color={roles.danger}
              label="REMOVE"
              accessibilityLabel={`Remove ${label}`}
              disabled={!!outcome}
              onPress={() => onDecide('remove')}
              style={styles.button}
            />
          </>
        )}
      </View>
    </View>
  );
}

/**
 * In a row the words take the free width, and minWidth 0 lets them shrink so that long text does
 * not push the buttons out.
 */
const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md, gap: ROW_GAP },
  beside: { flexDirection: 'row', alignItems: 'center' },
  what: { flexDirection: 'row', alignItems: 'center', gap: SPACING.md, borderRadius: RADIUS.input },
  wide: { flex: 1, minWidth: 0 },
  faded: { opacity: 0.55 },
  fill: { flex: 1, minWidth: 0, gap: 2 },
  sign: { width: 44, height: 44, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  line: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  // As wide and as high whatever stands in it: a decided card keeps its shape.
  buttons: { flexDirection: 'row', gap: SPACING.sm, minWidth: 220, minHeight: 44 },
  button: { flex: 1 },
  outcome: { flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: SPACING.sm },
});
