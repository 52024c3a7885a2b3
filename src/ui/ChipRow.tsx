// Renders rarely or is a leaf: compiled memoisation would only add code to the first download.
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
import { alpha, GUTTER, RING, SPACING, useRoles } from '../theme';
import { choiceKeys, tabStop } from './choiceKeys';
import { gradient } from './gradient';
import { Pill } from './Pill';

export type ChipOption<K extends string = string> = {
  key: K;
  label: string;
  /** What screen readers say in place of the label. */
  accessibilityLabel?: string;
  icon?: string;
  material?: boolean;
  color?: string;
  swatch?: string;
  disabled?: boolean;
};

type Choice<K extends string> =
  /** Exactly one. */
  | { mode?: 'one'; value: K | null | undefined; onChange: (key: K) => void }
  /** One or none: a second tap takes it back. */
  | { mode: 'toggle'; value: K | null | undefined; onChange: (key: K | null) => void }
  | { mode: 'many'; value: readonly K[]; onChange: (keys: K[]) => void };

export type ChipRowProps<K extends string> = Choice<K> & {
  /** What is chosen here, for screen readers. */
  label: string;
  options: readonly ChipOption<K>[];
  /** The option that stands for everything: looks unselected, but stays checked for screen readers. */
  all?: K;
  /** Switches what the screen shows (a mode, a ranking, tabs): the selected pill is solid. */
  view?: boolean;
  small?: boolean;
  /** Less room at the pills' sides. */
  dense?: boolean;
  /** Several lines in place of one that scrolls. */
  wrap?: boolean;
  /** The strip reaches the edge of a container that is padded by this much. */
  bleed?: number;
  /** Where the first pill starts. */
  gutter?: number;
  /** What stands before the pills in the same strip. */
  before?: ReactNode;
  /** What follows the pills in the same strip. */
  after?: ReactNode;
  /** A control that stays put at the end while the pills fade out under it. */
  end?: ReactNode;
  style?: StyleProp<ViewStyle>;
};

/** A row of pills to choose from. */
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
  const roles = useRoles();
  const strip = useRef<ScrollViewInstance>(null);
  const places = useRef(new Map<K, { x: number; width: number }>());
  const groupX = useRef(gutter);
  const width = useRef(0);
  const revealed = useRef(false);
  const many = choice.mode === 'many';
  const isRadio = !many && choice.mode !== 'toggle';
  const isOn = (key: K) => (many ? choice.value.includes(key) : choice.value === key);

  const press = (key: K) => {
    if (choice.mode === 'many') {
      choice.onChange(isOn(key) ? choice.value.filter((one) => one !== key) : [...choice.value, key]);
    } else if (choice.mode === 'toggle') choice.onChange(isOn(key) ? null : key);
    else choice.onChange(key);
  };

  const reveal = (key: K, animated: boolean) => {
    const place = places.current.get(key);
    if (!place) return;
    const x = groupX.current + place.x - (width.current - place.width) / 2;
    strip.current?.scrollTo({ x: Math.max(0, x), animated });
  };

  /** Once, when the strip and the first chosen pill both know their place. */
  const revealChosen = () => {
    const chosen = options.find(({ key }) => isOn(key));
    const place = chosen && places.current.get(chosen.key);
    if (revealed.current || !place || !width.current) return;
    revealed.current = true;
    if (groupX.current + place.x + place.width + gutter > width.current) reveal(chosen.key, false);
  };

  // Something else may choose, out of sight.
  const chosen = many ? null : choice.value;
  const onChosen = useEffectEvent((key: K) => {
    if (!wrap && revealed.current) reveal(key, true);
  });
  useEffect(() => {
    if (chosen) onChosen(chosen);
  }, [chosen]);

  const hasChoice = options.some(({ key }) => isOn(key));
  const pills = options.map(({ key, ...option }, at) => (
    <Pill
      key={key}
      {...option}
      role={many ? 'checkbox' : isRadio ? 'radio' : 'button'}
      tabIndex={isRadio ? tabStop(hasChoice ? isOn(key) : at === 0) : undefined}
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
        places.current.set(key, nativeEvent.layout);
        revealChosen();
      }}
    />
  ));

  const group = {
    role: isRadio ? ('radiogroup' as const) : ('group' as const),
    'aria-label': label,
    ...(isRadio && choiceKeys),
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
        ref={strip}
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
              gradient(`linear-gradient(90deg, ${alpha(roles.background, 0)}, ${roles.background})`),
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
  strip: { flex: 1, marginVertical: -RING },
  pills: { gap: SPACING.sm, alignItems: 'center', paddingVertical: RING },
  group: { flexDirection: 'row', gap: SPACING.sm },
  wrap: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  fade: { position: 'absolute', left: -24, top: 0, bottom: 0, width: 24 },
});
