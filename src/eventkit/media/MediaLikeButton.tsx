import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface MediaLikeButtonProps {
  label: string;
  isLiked: boolean;
  count?: number;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
}

/** Shows the like button of a picture with the number of likes. */
export function MediaLikeButton({ label, isLiked, count = 0, onPress, style }: MediaLikeButtonProps) {
  const colors = useColors();
  return (
    <PressableScale
      accessibilityLabel={label}
      aria-pressed={isLiked}
      hitSlop={6}
      onPress={onPress}
      style={[styles.mark, { backgroundColor: colors.scrimSoft }, style]}
    >
      <Icon
        name={isLiked ? 'heart' : 'heart-outline'}
        material
        size={15}
        color={isLiked ? colors.scrimInk(colors.danger) : '#ffffff'}
      />
      {count > 0 && (
        <Text variant="small" color="#ffffff">
          {count}
        </Text>
      )}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  mark: {
    position: 'absolute',
    bottom: 4,
    minWidth: 32,
    height: 32,
    borderRadius: 16,
    paddingHorizontal: 8,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
  },
});
