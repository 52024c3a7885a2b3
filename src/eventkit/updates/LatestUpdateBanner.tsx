import { useRef } from 'react';
import { StyleSheet } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { formatAge } from '../../core/time/ago';
import { DAY_MS } from '../../core/time/time';
import { showToast, URGENT_TOAST_MS } from '../../core/toast';
import { type EventUpdate, EventUpdates, mergeUpdates } from '../../data/events/night/eventUpdates';
import { useRead } from '../../data/kit/useRead';
import type { EventSlotProps } from '../../shell/slots';
import { ROW_GAP, SIGNAL_COLORS } from '../../theme';
import { Icon } from '../../ui/Icon';
import { FadeInView } from '../../ui/motion/FadeInView';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useEventBroadcasts } from '../useEventBroadcasts';
import { updateSectionPosition } from './updateSectionPosition';
import { notifiesGuests, type UpdateType } from './updateTypes';

/** Maximum age of updates that are shown as a toast. */
const MAX_UPDATE_AGE_MS = 5 * 60_000;
const TOAST_DURATION_MS = 6000;

/** Shows the latest update on the event's picture, and new ones as a toast. */
export default function LatestUpdateBanner({ event: { id }, rights, openSection }: EventSlotProps) {
  const { value: updates = [], change, reload } = useRead(id, () => EventUpdates.read(id));
  const last = useRef('');
  const show = async ([newest]: EventUpdate[]) => {
    if (!newest?.message || newest.created_at <= last.current) return;
    last.current = newest.created_at;
    if (newest.is_mine || Date.now() - Date.parse(newest.created_at) > MAX_UPDATE_AGE_MS) return;
    if ((await updateSectionPosition(id)) === 'inView') return;
    // Important updates use the `warning` style, since other toasts disappear on the next touch.
    const toastType = notifiesGuests(newest.update_type as UpdateType) ? 'warning' : 'info';
    showToast(
      newest.message,
      toastType,
      newest.update_type === 'safety' ? URGENT_TOAST_MS : TOAST_DURATION_MS,
    );
  };
  useEventBroadcasts(
    id,
    'updates',
    async () => {
      reload();
      void show((await EventUpdates.read(id)) ?? []);
    },
    (changed, isNext) => {
      // The broadcast doesn't contain `is_mine`, which team members need, so refetch.
      if (rights.canPost) return false;
      void show(mergeUpdates([], changed));
      return isNext && change((current) => mergeUpdates(current, changed));
    },
  );
  const newest = updates.at(0);
  const age = useNow((now) =>
    newest && Number(now) - Date.parse(newest.created_at) < DAY_MS
      ? formatAge(newest.created_at, Number(now))
      : '',
  );
  if (!newest?.message || !age) return null;
  return (
    <FadeInView direction="none">
      <PressableScale
        accessibilityLabel={`Newest update: ${newest.message}`}
        scaleTo={0.98}
        onPress={() => openSection?.('updates')}
        style={styles.card}
      >
        <Icon name="radio" size={18} color={SIGNAL_COLORS.warning} />
        <Text variant="row" color="#ffffff" numberOfLines={2} style={styles.text}>
          {newest.message}
        </Text>
        <Text variant="label" color={SIGNAL_COLORS.warning}>
          {age}
        </Text>
        <Icon name="chevron-right" size={17} color={SIGNAL_COLORS.warning} />
      </PressableScale>
    </FadeInView>
  );
}

const styles = StyleSheet.create({
  card: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    borderRadius: 14,
    paddingHorizontal: ROW_GAP,
    paddingVertical: 8,
    // Fixed color, as the banner is on a picture.
    backgroundColor: '#402b0d',
  },
  text: { flex: 1, minWidth: 0, fontSize: 14, lineHeight: 18 },
});
