import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { EventUpdates as Updates, withChanged } from '../../data/events/night/eventUpdates';
import { useRead } from '../../data/kit/useRead';
import { haptics } from '../../device/haptics';
import type { EventSection } from '../../shell/slots';
import { SPACING } from '../../theme';
import { Badge } from '../../ui/Badge';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import { useEventNews } from '../useEventNews';
import { keepSection, placeOfSection } from './sight';
import { UpdateCard } from './UpdateCard';
import { UpdateComposer } from './UpdateComposer';

const shorten = (text: string) => (text.length > 64 ? `${text.slice(0, 63).trimEnd()}…` : text);

/** What the organiser's team tells everybody, as it happens. */
export default function EventUpdates({ event, userId, rights, hasStarted, isOver }: EventSection) {
  const { state, value: updates = [], reload, change } = useRead(event.id, () => Updates.read(event.id));
  useEventNews(
    event.id,
    'updates',
    reload,
    (changed, isNext) => isNext && change((known) => withChanged(known, changed)),
  );
  const [isOpen, setOpen] = useState(false);

  const newest = updates.at(0);
  const known = useRef<string | null>(null);
  const onNewest = useEffectEvent(async (at: string) => {
    const isArrival = known.current !== null && at > known.current;
    known.current = at;
    if (!isArrival) return;
    haptics.success();
    // Above the reader it stays closed: opening would push away what is being read.
    if ((await placeOfSection(event.id)) !== 'above') setOpen(true);
  });
  const isRead = state === 'ready';
  useEffect(() => {
    if (isRead) void onNewest(newest?.created_at ?? '');
  }, [isRead, newest?.created_at]);

  // News that could not be read may be that it has moved.
  if (!newest && !rights.canPost && state !== 'error') return null;
  return (
    <View
      ref={(section) => {
        keepSection(event.id, section);
        return () => keepSection(event.id, null);
      }}
      collapsable={false}
    >
      <Section
        title="Event Updates"
        icon="radio"
        invitation={newest?.message ? shorten(newest.message) : 'Tell everybody at this event'}
        isUsed={updates.length > 0}
        state={state === 'loading' && newest ? 'ready' : state}
        onRetry={reload}
        count={updates.length || undefined}
        end={hasStarted && !isOver && <Badge count="LIVE" />}
        fold={{ isOpen, onChange: setOpen }}
      >
        <View style={styles.list}>
          {rights.canPost && !!userId && (
            <UpdateComposer eventId={event.id} userId={userId} updates={updates} onPosted={reload} />
          )}
          {updates.map((update) => (
            <UpdateCard key={update.id} update={update} />
          ))}
          {!newest && <Text variant="caption">No updates yet. Check back during the event.</Text>}
        </View>
      </Section>
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: SPACING.md },
});
