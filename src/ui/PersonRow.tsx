import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { alpha, RADIUS, ROW_GAP, SPACING, useColors } from '../theme';
import { Avatar, type AvatarProps } from './Avatar';
import { PressableScale } from './PressableScale';
import { Text } from './Text';

export type PersonRowProps = {
  /** Name and picture as the avatar takes them; 36 in panels, 46 in notices, 52 in chats. */
  avatar: AvatarProps;
  /** Before the picture: their place in a ranking. */
  start?: ReactNode;
  title: string;
  titleColor?: string;
  titleLines?: number;
  /** A tick or a badge after the title. */
  mark?: ReactNode;
  caption?: string;
  /** A sign before the caption. */
  captionMark?: ReactNode;
  captionLines?: number;
  captionColor?: string;
  /** A third, small line. */
  note?: string;
  time?: string;
  /** Stands under the lines. */
  children?: ReactNode;
  /** Stands beside the text, and is pressed with it. */
  side?: ReactNode;
  unread?: boolean;
  /** Lights up the whole row while unread. */
  lit?: boolean;
  /** What it opens stands beside the list. */
  selected?: boolean;
  /** From the row's edge to its content, where the whole row is to be pressed. */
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
  lit,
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
              color={captionColor ?? (unread && !lit ? 'text' : 'muted')}
              numberOfLines={captionLines}
              style={[styles.caption, unread && !lit && styles.bold]}
            >
              {caption}
            </Text>
            {unread && !lit && <View style={[styles.dot, { backgroundColor: colors.primary }]} />}
          </View>
        )}
        {!!note && <Text variant="small">{note}</Text>}
        {children}
      </View>
      {side}
      {unread && lit && <View style={[styles.dot, { backgroundColor: colors.primary }]} />}
    </>
  );
  const frame = [
    styles.row,
    { minHeight: size === 52 ? 79 : size + 16, paddingVertical: size === 46 ? 12 : 0 },
    unread && lit && { backgroundColor: alpha(colors.primary, 0.06) },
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
  // Buttons at the end stand beside the row's own, never inside it.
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
        style={[styles.area, inset > 0 && { paddingHorizontal: inset, borderRadius: lit ? 0 : RADIUS.glass }]}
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
    // The pressed area is as high as the row.
    alignContent: 'stretch',
    gap: ROW_GAP,
  },
  // Less is no name: then what stands at the end goes below.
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
