import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { TITLE_GROWTH, useRoles } from '../theme';
import { asTab } from './asTab';
import { choiceKeys } from './choiceKeys';
import { Icon } from './Icon';
import { MotionView } from './motion/MotionView';
import { PressableScale } from './PressableScale';
import { Text } from './Text';
import { useSlide } from './useSlide';

export type SegmentedControlProps<K extends string> = {
  items: readonly { key: K; label: string; icon?: string; material?: boolean }[];
  value: K;
  onChange: (key: K) => void;
  label?: string;
  style?: StyleProp<ViewStyle>;
};

/** Switches between a few views of the same thing. */
export function SegmentedControl<K extends string>({
  items,
  value,
  onChange,
  label,
  style,
}: SegmentedControlProps<K>) {
  const roles = useRoles();
  const slide = useSlide(
    items.length,
    items.findIndex((item) => item.key === value),
  );
  return (
    <View style={[styles.box, { backgroundColor: roles.fill }, style]}>
      <View
        role="tablist"
        aria-label={label}
        {...choiceKeys}
        onLayout={({ nativeEvent }) => slide.measure(nativeEvent.layout.width)}
        style={styles.row}
      >
        {slide.visible && (
          <MotionView
            pointerEvents="none"
            style={[styles.chosen, { width: slide.field, backgroundColor: roles.primary }, slide.style]}
          />
        )}
        {items.map((item) => {
          const selected = item.key === value;
          const color = selected ? roles.onPrimary : roles.muted;
          return (
            <PressableScale
              key={item.key}
              {...asTab(item, value, onChange)}
              hitSlop={{ top: 4, bottom: 4 }}
              style={styles.field}
            >
              {item.icon && <Icon name={item.icon} material={item.material} size={16} color={color} />}
              <Text
                color={color}
                center
                numberOfLines={2}
                maxFontSizeMultiplier={TITLE_GROWTH}
                style={styles.text}
              >
                {item.label}
              </Text>
            </PressableScale>
          );
        })}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  box: { borderRadius: 14, padding: 4 },
  row: { flexDirection: 'row' },
  chosen: { position: 'absolute', top: 0, bottom: 0, left: 0, borderRadius: 11 },
  field: {
    flex: 1,
    minWidth: 0,
    minHeight: 36,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    borderRadius: 11,
    paddingHorizontal: 6,
  },
  text: { fontSize: 14, lineHeight: 18, fontWeight: '800', flexShrink: 1 },
});
