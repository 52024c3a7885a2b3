import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { ROW_GAP, useColors } from '../theme';
import { Icon } from './Icon';
import { PressableScale } from './PressableScale';
import { Text } from './Text';

/** Values up to this length, such as "12h ago", always stay next to the title. */
const MAX_SHORT_VALUE_LENGTH = 8;

export type ListRowProps = {
  title: string;
  caption?: string;
  icon?: string;
  material?: boolean;
  /** Colour of text and icon, for destructive or highlighted rows. */
  color?: string;
  /** Muted text at the right. */
  value?: string;
  /** Replaces the value with a switch, badge or button. */
  end?: ReactNode;
  onPress?: () => void;
  chevron?: boolean;
  selected?: boolean;
  disabled?: boolean;
  /** Draws a divider above the row, starting at the text. */
  hasDivider?: boolean;
  role?: 'button' | 'menuitem' | 'radio' | 'link';
  style?: StyleProp<ViewStyle>;
};

export function ListRow({
  title,
  caption,
  icon,
  material,
  color,
  value,
  end,
  onPress,
  chevron = !!onPress,
  selected,
  disabled,
  hasDivider,
  role = 'button',
  style,
}: ListRowProps) {
  const colors = useColors();
  const isShort = !!value && value.length <= MAX_SHORT_VALUE_LENGTH;
  const row = (
    <>
      {icon && (
        <Icon name={icon} material={material} size={18} color={color ?? colors.muted} style={styles.icon} />
      )}
      <View style={[styles.content, hasDivider && { borderTopWidth: 1, borderTopColor: colors.line }]}>
        <View style={[styles.words, isShort && styles.oneLine]}>
          <View style={[styles.text, isShort && styles.shrink]}>
            <Text variant="row" color={disabled ? 'muted' : (color ?? 'text')} style={styles.title}>
              {title}
            </Text>
            {!!caption && <Text variant="caption">{caption}</Text>}
          </View>
          {!!value && (
            <Text
              variant="cardBody"
              color="muted"
              numberOfLines={1}
              style={isShort ? styles.whole : styles.value}
            >
              {value}
            </Text>
          )}
        </View>
        {end}
        {selected && <Icon name="check" size={18} color="primaryInk" />}
        {chevron && <Icon name="chevron-right" size={17} color="muted" />}
      </View>
    </>
  );
  const frame = [styles.row, caption ? styles.two : undefined, style];
  if (!onPress) return <View style={frame}>{row}</View>;
  return (
    <PressableScale
      accessibilityRole={role}
      accessibilityLabel={[title, caption, value].filter(Boolean).join(', ')}
      accessibilityState={{
        disabled: !!disabled,
        selected,
        checked: role === 'radio' ? !!selected : undefined,
      }}
      disabled={disabled}
      onPress={onPress}
      scaleTo={0.98}
      style={frame}
    >
      {row}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 48, flexDirection: 'row', alignItems: 'stretch', borderRadius: 8 },
  two: { minHeight: 56 },
  icon: { alignSelf: 'center', marginRight: ROW_GAP },
  content: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingVertical: 8,
  },
  // Wraps the value below the title if both don't fit into one line.
  words: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: ROW_GAP,
  },
  // Short values always fit next to the title.
  oneLine: { flexWrap: 'nowrap' },
  shrink: { flexShrink: 1 },
  text: { flexGrow: 1, maxWidth: '100%' },
  title: { fontWeight: '600' },
  value: { maxWidth: '100%' },
  whole: { flexShrink: 0 },
});
