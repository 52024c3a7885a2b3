/*
 * Draws one reported item as a card: a pressable part that describes it, and an area with either
 * the two decision buttons or the outcome. The card keeps no decision of its own. The queue passes
 * item and outcome in and gets presses back through callbacks, so a press changes the card only
 * once a new outcome arrives.
 */
import type { Ref } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useToday } from '../../core/hooks/useMinute';
import { shortDate } from '../../core/time/dates';
import { formatTimeOfDay, localDay } from '../../core/time/time';
import type { ModerationDecision, ModerationItem } from '../../data/people/moderation';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { useColumnWidth } from '../../ui/Column';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { ModerationOutcome } from './useModerationQueue';

/**
 * A type that is not listed gets 'message-square' where the icon is drawn, so a new type works
 * without an entry here.
 */
const ICON_BY_TYPE: Record<string, string> = {
  event: 'calendar',
  reel: 'film',
  user: 'user',
  photo: 'image',
  moment: 'image',
  story: 'image',
};
/** From this width the buttons are beside the text. */
const SIDE_BUTTONS_MIN_WIDTH = 560;

/**
 * The local day of the start is compared with today, so both must be in the same format. A start
 * on the current day gives 'today' and the time; other days give a short date with the weekday
 * instead.
 */
function eventDateText(startsAt: string, today: string) {
  const day = localDay(startsAt);
  const name = day === today ? 'today' : shortDate(day, { weekday: true });
  return `${name} ${formatTimeOfDay(startsAt)}`;
}

/** Puts each report's text in quotation marks. */
export const quoteReports = (details: string) => `“${details.replaceAll('\n', '”\n“')}”`;

interface Props {
  item: ModerationItem;
  /**
   * Absent while the case is open, 'deciding' while a decision is under way, and afterwards the
   * word shown in place of the buttons.
   */
  outcome?: ModerationOutcome;
  /** The pressable part that opens the content. */
  ref: Ref<ViewInstance>;
  /**
   * Can still be called during 'deciding'; only a final outcome disables the pressable part.
   */
  onOpen: () => void;
  onDecide: (action: ModerationDecision) => void;
}

/**
 * The ref goes to the pressable part and not to the outer view, because the queue uses it to move
 * the focus from card to card.
 */
export function ModerationCard({ item, outcome, ref, onOpen, onDecide }: Props) {
  const colors = useColors();
  const today = useToday();
  // The limit is inclusive: a width of 560 puts the buttons beside the text, 559 leaves them below
  // it.
  const hasSideButtons = useColumnWidth() >= SIDE_BUTTONS_MIN_WIDTH;
  // A line break in details separates two quotations: 'spam', a break and 'rude' become “spam” and
  // “rude”, each on its own line.
  const { type, label, reports, reasons, details, startsAt } = item;
  // 'deciding' does not count as decided. It disables both buttons, which prevents a second
  // decision, but the fading and the status text wait for the final outcome.
  const isDecided = !!outcome && outcome !== 'deciding';
  const reportCountText = `${reports} report${reports === 1 ? '' : 's'}`;
  // Shown in the card and also read out in the accessibility label, so both name the same date.
  const what = startsAt ? `${label} · ${eventDateText(startsAt, today)}` : label;
  // The accessibility label leaves out empty parts, so no stray commas are read. It holds the full
  // details, whereas the visible text stops after six lines.
  return (
    <View
      style={[
        styles.card,
        hasSideButtons && styles.beside,
        { backgroundColor: colors.surface, borderColor: colors.line },
      ]}
    >
      <PressableScale
        ref={ref}
        accessibilityLabel={[type, reportCountText, what, reasons, details].filter(Boolean).join(', ')}
        accessibilityHint="Opens it"
        scaleTo={0.98}
        disabled={isDecided}
        onPress={onOpen}
        style={[styles.what, hasSideButtons && styles.wide, isDecided && styles.faded]}
      >
        <View style={[styles.sign, { backgroundColor: colors.tint }]}>
          <Icon name={ICON_BY_TYPE[type] ?? 'message-square'} size={20} color="primaryInk" />
        </View>
        <View style={styles.fill}>
          <View style={styles.line}>
            <Text variant="over" color="primaryInk">
              {type}
            </Text>
            <Text variant="small" color={colors.ink(colors.danger)}>
              {reportCountText}
            </Text>
          </View>
          <Text variant="row" numberOfLines={2}>
            {what}
          </Text>
          {!!reasons && <Text variant="caption">{reasons}</Text>}
          {!!details && (
            <Text variant="caption" color="text" numberOfLines={6}>
              {quoteReports(details)}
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
              color={colors.success}
              label="RESTORE"
              accessibilityLabel={`Restore ${label}`}
              disabled={!!outcome}
              onPress={() => onDecide('restore')}
              style={styles.button}
            />
            <Button
              kind="soft"
              color={colors.danger}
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

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md, gap: ROW_GAP },
  beside: { flexDirection: 'row', alignItems: 'center' },
  what: { flexDirection: 'row', alignItems: 'center', gap: SPACING.md, borderRadius: RADIUS.input },
  wide: { flex: 1, minWidth: 0 },
  faded: { opacity: 0.55 },
  fill: { flex: 1, minWidth: 0, gap: 2 },
  sign: { width: 44, height: 44, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  line: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  // Fixed size, so that a decided card keeps its shape.
  buttons: { flexDirection: 'row', gap: SPACING.sm, minWidth: 220, minHeight: 44 },
  button: { flex: 1 },
  outcome: { flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: SPACING.sm },
});
