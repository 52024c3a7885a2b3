/*
 * Draws one ledger line with an icon, a title over the date, and the amount with an optional
 * status at the end. It keeps no state and expects the amount to be formatted by the caller.
 */
import { StyleSheet, View } from 'react-native';
import { shortDate } from '../../core/time/dates';
import { localDay } from '../../core/time/time';
import { alpha, ROW_GAP, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

interface Props {
  icon: string;
  /** Color of the icon, and of incoming amounts. */
  color: string;
  title: string;
  /**
   * Has to be a time that new Date can parse; the row shows the local day of it, not the hour.
   */
  at: string;
  /** Shown beside the date. */
  detail?: string;
  /**
   * Printed as given. A '+' as the very first character gives it the row's color, and anything
   * else the normal text color, so callers must not put a space or currency sign before it.
   */
  amount: string;
  status?: { text: string; color: string };
}

/** Row for a change of the score or a payout request. */
export function TransactionRow({ icon, color, title, at, detail, amount, status }: Props) {
  const colors = useColors();
  return (
    <View role="listitem" style={[styles.row, { borderBottomColor: colors.line }]}>
      <View aria-hidden style={[styles.sign, { backgroundColor: alpha(color, 0.2) }]}>
        <Icon name={icon} size={18} color={colors.ink(color)} />
      </View>
      <View style={styles.text}>
        <Text variant="row" numberOfLines={2} style={styles.title}>
          {title.replaceAll('_', ' ').toUpperCase()}
        </Text>
        <Text variant="caption">
          {[shortDate(localDay(new Date(at))), detail].filter(Boolean).join(' · ')}
        </Text>
      </View>
      <View style={styles.end}>
        <Text variant="number" color={amount.startsWith('+') ? colors.ink(color) : 'text'}>
          {amount}
        </Text>
        {status && (
          <Text variant="over" color={colors.ink(status.color)}>
            {status.text}
          </Text>
        )}
      </View>
    </View>
  );
}

/**
 * The radius of 18 is half of 36 and makes the icon's background a circle. minWidth 0 lets a long
 * title shrink and wrap, while flexShrink 0 keeps the amount at full width.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingVertical: ROW_GAP,
    borderBottomWidth: 1,
  },
  sign: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, minWidth: 0 },
  title: { fontWeight: '800' },
  end: { alignItems: 'flex-end', flexShrink: 0 },
});
