/*
 * Shows the pinned message on one line and switches to its full text and back on a tap. The unpin
 * button exists only if the caller passes a handler, so the caller decides who may unpin.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

/** Pinned message above the list; a tap expands long ones. */
export function PinnedMessageBar({ text, onUnpin }: { text: string; onUnpin?: () => void }) {
  const colors = useColors();
  // Survives a change of text; a caller that wants the next message collapsed has to give the bar
  // a new key.
  const [isExpanded, setExpanded] = useState(false);
  // The label holds the whole text, so screen readers get it even while the visible line is cut
  // off.
  return (
    <View style={[styles.line, { backgroundColor: colors.tint }]}>
      <PressableScale
        accessibilityLabel={`Pinned: ${text}`}
        aria-expanded={isExpanded}
        scaleTo={1}
        onPress={() => setExpanded((now) => !now)}
        style={styles.words}
      >
        <Icon name="bookmark" size={18} color="primaryInk" />
        <Text variant="label" numberOfLines={isExpanded ? undefined : 1} style={styles.text}>
          {text}
        </Text>
      </PressableScale>
      {onUnpin && <IconButton kind="plain" icon="x" iconSize={18} label="Unpin" onPress={onUnpin} />}
    </View>
  );
}

/**
 * The minimum heights let the bar grow with expanded text, and minWidth lets long words shrink
 * instead of pushing the button out.
 */
const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', minHeight: 44, paddingRight: SPACING.sm },
  words: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    paddingVertical: SPACING.sm,
    paddingLeft: SPACING.lg,
    paddingRight: SPACING.sm,
  },
  text: { flex: 1 },
});
