import { rovingTabIndex } from './rovingFocus';

interface Tab<K extends string> {
  key: K;
  label: string;
  badge?: number;
}

/** What makes a `PressableScale` one of several tabs, for fingers, keyboards and ears. */
export const tabProps = <K extends string>(
  { key, label, badge }: Tab<K>,
  value: K,
  onChange: (key: K) => void,
) => ({
  accessibilityRole: 'tab' as const,
  accessibilityLabel: badge ? `${label}, ${badge}` : label,
  accessibilityState: { selected: key === value },
  tabIndex: rovingTabIndex(key === value),
  haptic: 'select' as const,
  onPress: () => onChange(key),
});
