import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { isMinor } from '../../data/people/age';
import { SeenBy } from '../../eventkit/media/SeenBy';
import { useHides } from '../../shell/identity/useHides';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { chooseFrom } from '../../ui/overlay/ask';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { VISIBILITIES } from './form';
import type { NewReelState } from './useNewReel';

const ALONE = 'Tag an event first, else only you see it';

/** Who sees it, and off it goes. */
export function ReelFoot({ reel }: { reel: NewReelState }) {
  const { form, set, leaving } = reel;
  const roles = useRoles();
  const hides = useHides();
  const { profile } = useAuth();
  const isKeptClose = useNow((now) => !!form.event && isMinor(profile, now));
  const chosen = VISIBILITIES.find(({ key }) => key === form.visibility)!;
  const choose = async () => {
    const key = await chooseFrom({
      title: 'Who can view this reel',
      items: VISIBILITIES.map((one) => ({
        ...one,
        selected: one === chosen,
        caption: one.key === 'attendees' && !form.event ? ALONE : undefined,
      })),
    });
    const next = VISIBILITIES.find((one) => one.key === key);
    if (next) set({ visibility: next.key });
  };
  return (
    <>
      {isKeptClose
        ? form.visibility !== 'private' && <SeenBy />
        : hides && <Text variant="caption">You are hidden: others see an alias in place of your name.</Text>}
      <View style={styles.row}>
        <PressableScale
          accessibilityLabel={`Who can view this reel: ${chosen.label}`}
          accessibilityState={{ disabled: !!leaving }}
          disabled={!!leaving}
          onPress={() => void choose()}
          style={[styles.who, { backgroundColor: roles.fillStrong }]}
        >
          <Icon name={chosen.icon} size={18} color="text" />
          <Text variant="row" numberOfLines={1} style={styles.word}>
            {chosen.short}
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
