import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { isMinor } from '../../data/people/age';
import { MinorVisibilityNote } from '../../eventkit/media/MinorVisibilityNote';
import { useIsHidden } from '../../shell/identity/useIsHidden';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { showMenu } from '../../ui/overlay/prompts';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { VISIBILITY_OPTIONS } from './reelForm';
import type { ReelEditorState } from './useReelEditor';

const TAG_EVENT_HINT = 'Tag an event first, else only you see it';

/** Visibility and post button. */
export function ReelFooter({ reel }: { reel: ReelEditorState }) {
  const { form, set, leaving } = reel;
  const colors = useColors();
  const isHidden = useIsHidden();
  const { profile } = useAuth();
  const isMinorAtEvent = useNow((now) => !!form.event && isMinor(profile, now));
  const selectedVisibility = VISIBILITY_OPTIONS.find(({ key }) => key === form.visibility)!;
  const choose = async () => {
    const key = await showMenu({
      title: 'Who can view this reel',
      items: VISIBILITY_OPTIONS.map((option) => ({
        ...option,
        selected: option === selectedVisibility,
        caption: option.key === 'attendees' && !form.event ? TAG_EVENT_HINT : undefined,
      })),
    });
    const next = VISIBILITY_OPTIONS.find((option) => option.key === key);
    if (next) set({ visibility: next.key });
  };
  return (
    <>
      {isMinorAtEvent
        ? form.visibility !== 'private' && <MinorVisibilityNote />
        : isHidden && (
            <Text variant="caption">You are hidden: others see an alias in place of your name.</Text>
          )}
      <View style={styles.row}>
        <PressableScale
          accessibilityLabel={`Who can view this reel: ${selectedVisibility.label}`}
          accessibilityState={{ disabled: !!leaving }}
          disabled={!!leaving}
          onPress={() => void choose()}
          style={[styles.who, { backgroundColor: colors.fillStrong }]}
        >
          <Icon name={selectedVisibility.icon} size={18} color="text" />
          <Text variant="row" numberOfLines={1} style={styles.word}>
            {selectedVisibility.short}
          </Text>
          <Icon name="chevron-up" size={16} color="muted" />
        </PressableScale>
        <Button label="Post" busy={!!leaving} haptic="medium" onPress={reel.post} style={styles.post} />
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: SPACING.sm },
  who: {
    minHeight: 50,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.sm,
    paddingHorizontal: SPACING.md,
    borderRadius: 14,
  },
  word: { fontWeight: '800' },
  post: { flex: 1 },
});
