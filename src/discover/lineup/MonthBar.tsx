import { StyleSheet, View } from 'react-native';
import { MONTHS } from '../../core/time/dates';
import { SPACING } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { FadeInView } from '../../ui/motion/FadeInView';
import { PressableScale } from '../../ui/PressableScale';
import type { Month } from '../../ui/pickers/month';
import { Text } from '../../ui/Text';

interface Props {
  month: Month;
  /** Steps back or forward. */
  onSwitch: (by: number) => void;
  /** Where the month unfolds; elsewhere it stands open. */
  fold?: { isOpen: boolean; onToggle: () => void };
}

export function MonthBar({ month, onSwitch, fold }: Props) {
  const name = `${MONTHS[month.month]} ${month.year}`;
  const title = (
    <Text variant="cardTitle" accessibilityLiveRegion="polite" center numberOfLines={2}>
      {name}
    </Text>
  );
  return (
    <View style={styles.bar}>
      <IconButton
        kind="plain"
        icon="chevron-left"
        iconSize={22}
        label="Previous month"
        onPress={() => onSwitch(-1)}
      />
      <FadeInView key={name} direction="none" duration={180} style={styles.middle}>
        {fold ? (
          <PressableScale
            accessibilityLabel={`${name}, whole month`}
            accessibilityState={{ expanded: fold.isOpen }}
            aria-expanded={fold.isOpen}
            onPress={fold.onToggle}
            style={styles.title}
          >
            {title}
            <Icon name={fold.isOpen ? 'chevron-up' : 'chevron-down'} size={17} color="muted" />
          </PressableScale>
        ) : (
          title
        )}
      </FadeInView>
      <IconButton
        kind="plain"
        icon="chevron-right"
        iconSize={22}
        label="Next month"
        onPress={() => onSwitch(1)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { minHeight: 44, flexDirection: 'row', alignItems: 'center', marginHorizontal: -12 },
  middle: { flex: 1, alignItems: 'center' },
  title: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
});
