/*
 * Shows a strip of quick reactions with a close button at its end, marking the user's current
 * reaction. It keeps no state: a press is passed to the parent.
 */
import { StyleSheet, View } from 'react-native';
import { useColors } from '../../../theme';
import { IconButton } from '../../../ui/IconButton';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';

/**
 * Shown in this order. Emojis must not repeat, because they are the React keys.
 */
export const DM_QUICK_REACTIONS = ['❤️', '😂', '🔥', '💯', '👀', '🙏'];

interface Props {
  /** The user's current reaction. */
  value?: string | null;
  /**
   * Also called when the current reaction is pressed again; the picker doesn't treat that as
   * removal.
   */
  onSelect: (emoji: string) => void;
  onClose: () => void;
}

export function ReactionPicker({ value, onSelect, onClose }: Props) {
  const colors = useColors();
  return (
    <View role="group" aria-label="Reactions" style={styles.strip}>
      {DM_QUICK_REACTIONS.map((emoji) => (
        <PressableScale
          key={emoji}
          accessibilityLabel={`React with ${emoji}`}
          aria-pressed={emoji === value}
          onPress={() => onSelect(emoji)}
          style={[styles.reaction, emoji === value && { backgroundColor: colors.tint }]}
        >
          <Text style={styles.emoji}>{emoji}</Text>
        </PressableScale>
      ))}
      <IconButton icon="x" label="Close" iconSize={18} size={36} onPress={onClose} />
    </View>
  );
}

/**
 * Six reactions of 42 and a close button of 36 take 288 of the 306 inside a menu 320 wide.
 */
const styles = StyleSheet.create({
  strip: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  reaction: { width: 42, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
  emoji: { fontSize: 24, lineHeight: 32 },
});
