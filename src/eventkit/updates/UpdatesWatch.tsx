import { useRef } from 'react';
import { StyleSheet } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { tell, URGENT_MS } from '../../core/tell';
import { ageOf } from '../../core/time/ago';
import { DAY } from '../../core/time/time';
import { type EventUpdate, EventUpdates, withChanged } from '../../data/events/night/eventUpdates';
import { useRead } from '../../data/kit/useRead';
import type { EventSection } from '../../shell/slots';
import { ROW_GAP, SIGNAL } from '../../theme';
import { Icon } from '../../ui/Icon';
import { FadeInView } from '../../ui/motion/FadeInView';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useEventNews } from '../useEventNews';
import { placeOfSection } from './sight';
import { pingsGuests, type UpdateType } from './updateTypes';

/** An older update is no news to a user who comes back to the page. */
const FRESH_MS = 5 * 60_000;
const SHOWN_MS = 6000;

/** The organiser's newest update on the event's picture, and a toast for new ones, wherever the user has scrolled. */
export default function UpdatesWatch({ event: { id }, rights, openSection }: EventSection) {
  const { value: updates = [], change, reload } = useRead(id, () => EventUpdates.read(id));
  const last = useRef('');
  const show = async ([newest]: EventUpdate[]) => {
    if (!newest?.message || newest.created_at <= last.current) return;
    last.current = newest.created_at;
    if (newest.is_mine || Date.now() - Date.parse(newest.created_at) > FRESH_MS) return;
    if ((await placeOfSection(id)) === 'inView') return;
    // Any other toast disappears with the next touch: "you have to leave" stays while the user scrolls.
    const manner = pingsGuests(newest.update_type as UpdateType) ? 'warning' : 'info';
    tell(newest.message, manner, newest.update_type === 'safety' ? URGENT_MS : SHOWN_MS);
  };
  useEventNews(
    id,
    'updates',
    async () => {
      reload();
      void show((await EventUpdates.read(id)) ?? []);
    },
    (changed, isNext) => {
      // The team's members also read which updates are their own.
      if (rights.canPost) return false;
      void show(withChanged([], changed));
      return isNext && change((known) => withChanged(known, changed));
    },
  );
  const newest = updates.at(0);
  const age = useNow((now) =>
    newest && Number(now) - Date.parse(newest.created_at) < DAY ? ageOf(newest.created_at, Number(now)) : '',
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
        <Icon name="radio" size={18} color={SIGNAL.warning} />
        <Text variant="row" color="#ffffff" numberOfLines={2} style={styles.text}>
          {newest.message}
        </Text>
        <Text variant="label" color={SIGNAL.warning}>
          {age}
        </Text>
        <Icon name="chevron-right" size={17} color={SIGNAL.warning} />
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
    // The same on every picture and in every theme.
    backgroundColor: '#402b0d',
  },
  text: { flex: 1, minWidth: 0, fontSize: 14, lineHeight: 18 },
});
