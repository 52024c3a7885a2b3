import { rovingTabIndex } from './rovingFocus';

interface Tab<K extends string> {
  key: K;
  label: string;
  badge?: number;
}

/** Returns the props that make a `PressableScale` an accessible tab. */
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
