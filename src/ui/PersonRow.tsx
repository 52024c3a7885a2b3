import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { alpha, RADIUS, ROW_GAP, SPACING, useColors } from '../theme';
import { Avatar, type AvatarProps } from './Avatar';
import { PressableScale } from './PressableScale';
import { Text } from './Text';

export type PersonRowProps = {
  /** Props of the avatar. Size 36 in panels, 46 in notifications, 52 in chats. */
  avatar: AvatarProps;
  /** Content before the avatar, such as a rank. */
  start?: ReactNode;
  title: string;
  titleColor?: string;
  titleLines?: number;
  /** A tick or badge after the title. */
  mark?: ReactNode;
  caption?: string;
  /** An icon before the caption. */
  captionMark?: ReactNode;
  captionLines?: number;
  captionColor?: string;
  /** A third, small line. */
  note?: string;
  time?: string;
  /** Content below the text lines. */
  children?: ReactNode;
  /** Content next to the text, part of the same touch area. */
  side?: ReactNode;
  unread?: boolean;
  /** Highlights the whole row while unread. */
  isHighlighted?: boolean;
  /** The row's content is open next to the list. */
  selected?: boolean;
  /** Horizontal padding inside the touch area, so that the whole row can be pressed. */
  inset?: number;
  end?: ReactNode;
  onPress?: () => void;
  onLongPress?: () => void;
  accessibilityLabel?: string;
  accessibilityHint?: string;
  style?: StyleProp<ViewStyle>;
};

export function PersonRow({
  avatar,
  start,
  title,
  titleColor,
  titleLines = 1,
  mark,
  caption,
  captionMark,
  captionLines = 1,
  captionColor,
  note,
  time,
  children,
  side,
  unread,
  isHighlighted,
  selected,
  inset = 0,
  end,
  onPress,
  onLongPress,
  accessibilityLabel,
  accessibilityHint,
  style,
}: PersonRowProps) {
  const colors = useColors();
  const size = avatar.size ?? 36;
  const inside = (
    <>
      {start}
      <Avatar {...avatar} size={size} />
      <View style={styles.text}>
        <View style={styles.line}>
          <Text
            variant="row"
            color={titleColor}
            numberOfLines={titleLines}
            style={[styles.title, unread && styles.heavy]}
          >
            {title}
          </Text>
          {mark}
          <View style={styles.space} />
          {!!time && (
            <Text variant="small" color={unread ? 'primaryInk' : 'muted'} style={styles.time}>
              {time}
            </Text>
          )}
        </View>
        {!!caption && (
          <View style={[styles.line, captionMark ? styles.marked : undefined]}>
            {captionMark && <View style={styles.mark}>{captionMark}</View>}
            <Text
              variant={size > 40 ? 'cardBody' : 'caption'}
              color={captionColor ?? (unread && !isHighlighted ? 'text' : 'muted')}
              numberOfLines={captionLines}
              style={[styles.caption, unread && !isHighlighted && styles.bold]}
            >
              {caption}
            </Text>
            {unread && !isHighlighted && <View style={[styles.dot, { backgroundColor: colors.primary }]} />}
          </View>
        )}
        {!!note && <Text variant="small">{note}</Text>}
        {children}
      </View>
      {side}
      {unread && isHighlighted && <View style={[styles.dot, { backgroundColor: colors.primary }]} />}
    </>
  );
  const frame = [
    styles.row,
    { minHeight: size === 52 ? 79 : size + 16, paddingVertical: size === 46 ? 12 : 0 },
    unread && isHighlighted && { backgroundColor: alpha(colors.primary, 0.06) },
    selected && { backgroundColor: colors.fill, borderRadius: RADIUS.glass },
    style,
  ];
  if (!onPress) {
    return (
      <View style={frame}>
        {inside}
        {end}
      </View>
    );
  }
  // Buttons at the end are siblings of the row's touch area: nested buttons are invalid.
  return (
    <View style={frame}>
      <PressableScale
        accessibilityLabel={
          accessibilityLabel ?? [title, caption, time, unread && 'unread'].filter(Boolean).join(', ')
        }
        accessibilityHint={accessibilityHint}
        aria-current={selected || undefined}
        onPress={onPress}
        onLongPress={onLongPress}
        scaleTo={0.98}
        style={[
          styles.area,
          inset > 0 && { paddingHorizontal: inset, borderRadius: isHighlighted ? 0 : RADIUS.glass },
        ]}
      >
        {inside}
      </PressableScale>
      {end}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    // Makes the touch area as high as the row.
    alignContent: 'stretch',
    gap: ROW_GAP,
  },
  // Below this width a name is unreadable, so the content at the end wraps to the next line.
  area: {
    flex: 1,
    minWidth: 120,
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    borderRadius: 14,
  },
  text: { flex: 1, minWidth: 0, gap: 2 },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  marked: { gap: SPACING.xs, alignItems: 'flex-start' },
  mark: { paddingTop: 2 },
  title: { flexShrink: 1 },
  heavy: { fontWeight: '800' },
  bold: { fontWeight: '600' },
  space: { flex: 1 },
  time: { flexShrink: 0 },
  caption: { flex: 1 },
  dot: { width: 9, height: 9, borderRadius: 5 },
});
