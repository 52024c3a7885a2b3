import { use, useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, type TextInputInstance, View, type ViewInstance } from 'react-native';
import { mergeUpdates, EventUpdates as Updates } from '../../data/events/night/eventUpdates';
import { useRead } from '../../data/kit/useRead';
import { haptics } from '../../device/haptics';
import type { EventSlotProps } from '../../shell/slots';
import { SPACING } from '../../theme';
import { Badge } from '../../ui/Badge';
import { CollapsingHeaderContext } from '../../ui/collapsingHeader';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import { useEventBroadcasts } from '../useEventBroadcasts';
import { UpdateCard } from './UpdateCard';
import { UpdateComposer } from './UpdateComposer';
import { registerUpdateSection, updateSectionPosition } from './updateSectionPosition';

const shorten = (text: string) => (text.length > 64 ? `${text.slice(0, 63).trimEnd()}…` : text);

/** Shows the live updates that the organiser's team posts. */
export default function EventUpdateList({
  event,
  userId,
  rights,
  hasStarted,
  isOver,
  linked,
}: EventSlotProps) {
  const { state, value: updates = [], reload, change } = useRead(event.id, () => Updates.read(event.id));
  useEventBroadcasts(
    event.id,
    'updates',
    reload,
    (changed, isNext) => isNext && change((lastCreatedAt) => mergeUpdates(lastCreatedAt, changed)),
  );
  const [isOpen, setOpen] = useState(false);

  const newest = updates.at(0);
  const lastCreatedAt = useRef<string | null>(null);
  const onNewestChange = useEffectEvent(async (at: string) => {
    const isArrival = lastCreatedAt.current !== null && at > lastCreatedAt.current;
    lastCreatedAt.current = at;
    if (!isArrival) return;
    haptics.success();
    // Don't expand the section above the viewport: the content being read would move.
    if ((await updateSectionPosition(event.id)) !== 'above') setOpen(true);
  });
  const isLoaded = state === 'ready';
  useEffect(() => {
    if (isLoaded) void onNewestChange(newest?.created_at ?? '');
  }, [isLoaded, newest?.created_at]);

  const field = useRef<TextInputInstance>(null);
  const [composerLink, setComposerLink] = useState<EventSlotProps['linked']>();
  // Focus the field once the section has expanded.
  useEffect(() => {
    if (composerLink) field.current?.focus();
  }, [composerLink]);

  const page = use(CollapsingHeaderContext);
  const view = useRef<ViewInstance>(null);
  const height = useRef(0);
  /** Last link that was handled. The page may be hidden and shown again without a new one. */
  const lastLink = useRef<EventSlotProps['linked']>(undefined);
  const follow = () => {
    // The section has no position until all sections above have loaded.
    if (linked?.key !== 'updates' || linked === lastLink.current || height.current <= 1 || !view.current)
      return;
    lastLink.current = linked;
    setOpen(true);
    if (linked.isWriting) setComposerLink(linked);
    page?.scrollIntoView(view.current);
  };
  const onLinkOpened = useEffectEvent(follow);
  useEffect(() => {
    if (linked) onLinkOpened();
  }, [linked]);

  // Show errors: an update that failed to load may be important.
  if (!newest && !rights.canPost && state !== 'error') return null;
  return (
    <View
      ref={(section) => {
        view.current = section;
        registerUpdateSection(event.id, section);
        return () => registerUpdateSection(event.id, null);
      }}
      onLayout={({ nativeEvent }) => {
        height.current = nativeEvent.layout.height;
        follow();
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
            <UpdateComposer
              fieldRef={field}
              eventId={event.id}
              userId={userId}
              updates={updates}
              onPosted={reload}
            />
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
