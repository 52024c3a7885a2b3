// Opts out of the React Compiler: memoising this component would only enlarge the initial bundle.
'use no memo';

import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import {
  ScrollView,
  type ScrollViewInstance,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';
import { alpha, FOCUS_RING_SPACE, GUTTER, SPACING, useColors } from '../theme';
import { gradient } from './gradient';
import { Pill } from './Pill';
import { arrowKeyNavigation, rovingTabIndex } from './rovingFocus';

export type ChipOption<K extends string = string> = {
  key: K;
  label: string;
  /** Screen reader label that replaces the visible one. */
  accessibilityLabel?: string;
  icon?: string;
  material?: boolean;
  color?: string;
  swatch?: string;
  disabled?: boolean;
};

type ChipSelection<K extends string> =
  /** Exactly one option is selected. */
  | { mode?: 'one'; value: K | null | undefined; onChange: (key: K) => void }
  /** At most one option is selected; a second tap clears it. */
  | { mode: 'toggle'; value: K | null | undefined; onChange: (key: K | null) => void }
  | { mode: 'many'; value: readonly K[]; onChange: (keys: K[]) => void };

export type ChipRowProps<K extends string> = ChipSelection<K> & {
  /** Screen reader label of the group. */
  label: string;
  options: readonly ChipOption<K>[];
  /** The option for "all". It looks unselected, but stays checked for screen readers. */
  all?: K;
  /** The row switches the screen's view (a mode, a ranking, tabs), so the selected pill is solid. */
  view?: boolean;
  small?: boolean;
  /** Reduces the pills' horizontal padding. */
  dense?: boolean;
  /** Wraps into several lines instead of scrolling. */
  wrap?: boolean;
  /** Horizontal padding of the parent, which the strip extends over. */
  bleed?: number;
  /** Space before the first pill. */
  gutter?: number;
  /** Content before the pills, scrolling with them. */
  before?: ReactNode;
  /** Content after the pills, scrolling with them. */
  after?: ReactNode;
  /** A fixed control at the end; the pills fade out beneath it. */
  end?: ReactNode;
  style?: StyleProp<ViewStyle>;
};

/** A row of selectable pills. */
export function ChipRow<K extends string>({
  label,
  options,
  all,
  view = false,
  small,
  dense,
  wrap,
  bleed = 0,
  gutter = wrap ? 0 : bleed || GUTTER,
  before,
  after,
  end,
  style,
  ...choice
}: ChipRowProps<K>) {
  const colors = useColors();
  const scroller = useRef<ScrollViewInstance>(null);
  const chipLayouts = useRef(new Map<K, { x: number; width: number }>());
  const groupX = useRef(gutter);
  const width = useRef(0);
  const revealed = useRef(false);
  const isMultiple = choice.mode === 'many';
  const isRadio = !isMultiple && choice.mode !== 'toggle';
  const isOn = (key: K) => (isMultiple ? choice.value.includes(key) : choice.value === key);

  const press = (key: K) => {
    if (choice.mode === 'many') {
      choice.onChange(
        isOn(key) ? choice.value.filter((selected) => selected !== key) : [...choice.value, key],
      );
    } else if (choice.mode === 'toggle') choice.onChange(isOn(key) ? null : key);
    else choice.onChange(key);
  };

  const reveal = (key: K, animated: boolean) => {
    const chipLayout = chipLayouts.current.get(key);
    if (!chipLayout) return;
    const x = groupX.current + chipLayout.x - (width.current - chipLayout.width) / 2;
    scroller.current?.scrollTo({ x: Math.max(0, x), animated });
  };

  /** Scrolls to the selected pill once, as soon as both layouts are measured. */
  const revealChosen = () => {
    const selectedKey = options.find(({ key }) => isOn(key));
    const chipLayout = selectedKey && chipLayouts.current.get(selectedKey.key);
    if (revealed.current || !chipLayout || !width.current) return;
    revealed.current = true;
    if (groupX.current + chipLayout.x + chipLayout.width + gutter > width.current)
      reveal(selectedKey.key, false);
  };

  // Scroll to the selected pill when the selection changes outside this row.
  const selectedKey = isMultiple ? null : choice.value;
  const onChosen = useEffectEvent((key: K) => {
    if (!wrap && revealed.current) reveal(key, true);
  });
  useEffect(() => {
    if (selectedKey) onChosen(selectedKey);
  }, [selectedKey]);

  const hasChoice = options.some(({ key }) => isOn(key));
  const pills = options.map(({ key, ...option }, index) => (
    <Pill
      key={key}
      {...option}
      role={isMultiple ? 'checkbox' : isRadio ? 'radio' : 'button'}
      tabIndex={isRadio ? rovingTabIndex(hasChoice ? isOn(key) : index === 0) : undefined}
      selected={isOn(key)}
      soft={!view}
      quiet={key === all}
      small={small}
      dense={dense}
      onPress={() => {
        press(key);
        if (!wrap) reveal(key, true);
      }}
      onLayout={({ nativeEvent }) => {
        chipLayouts.current.set(key, nativeEvent.layout);
        revealChosen();
      }}
    />
  ));

  const group = {
    role: isRadio ? ('radiogroup' as const) : ('group' as const),
    'aria-label': label,
    ...(isRadio && arrowKeyNavigation),
  };
  if (wrap) {
    return (
      <View {...group} style={[styles.wrap, { paddingHorizontal: gutter }, style]}>
        {pills}
      </View>
    );
  }
  return (
    <View style={[styles.row, { marginHorizontal: -bleed }, style]}>
      <ScrollView
        ref={scroller}
        horizontal
        showsHorizontalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        onLayout={({ nativeEvent }) => {
          width.current = nativeEvent.layout.width;
          revealChosen();
        }}
        style={styles.strip}
        contentContainerStyle={[styles.pills, { paddingLeft: gutter, paddingRight: end ? 24 : gutter }]}
      >
        {before}
        <View
          {...group}
          onLayout={({ nativeEvent }) => {
            groupX.current = nativeEvent.layout.x;
          }}
          style={styles.group}
        >
          {pills}
        </View>
        {after}
      </ScrollView>
      {end && (
        <View style={{ paddingRight: gutter }}>
          <View
            pointerEvents="none"
            style={[
              styles.fade,
              gradient(`linear-gradient(90deg, ${alpha(colors.background, 0)}, ${colors.background})`),
            ]}
          />
          {end}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  strip: { flex: 1, marginVertical: -FOCUS_RING_SPACE },
  pills: { gap: SPACING.sm, alignItems: 'center', paddingVertical: FOCUS_RING_SPACE },
  group: { flexDirection: 'row', gap: SPACING.sm },
  wrap: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  fade: { position: 'absolute', left: -24, top: 0, bottom: 0, width: 24 },
});
