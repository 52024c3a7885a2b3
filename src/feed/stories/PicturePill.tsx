import { ActivityIndicator, StyleSheet } from 'react-native';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface PicturePillProps {
  icon: string;
  label: string;
  busy?: boolean;
  onPress: () => void;
}

/** A button on a picture, the same in every theme. */
export function PicturePill({ icon, label, busy = false, onPress }: PicturePillProps) {
  return (
    <PressableScale
      accessibilityLabel={label}
      accessibilityState={{ busy, disabled: busy }}
      disabled={busy}
      onPress={onPress}
      style={styles.pill}
    >
      {busy ? (
        <ActivityIndicator size={18} color="#ffffff" />
      ) : (
        <Icon name={icon} size={18} color="#ffffff" />
      )}
      <Text variant="label" color="#ffffff">
        {label}
      </Text>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  pill: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 16,
    borderRadius: 22,
    borderWidth: 1,
    borderColor: 'rgba(255,255,255,0.16)',
    backgroundColor: 'rgba(0,0,0,0.5)',
  },
});
