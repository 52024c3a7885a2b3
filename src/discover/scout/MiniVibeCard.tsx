import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { pluralize } from '../../core/text/numbers';
import { thumb } from '../../core/text/thumb';
import type { Event } from '../../data/records';
import { useCurrency } from '../../device/useCurrency';
import { EventLocationText } from '../../eventkit/EventLocationText';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { useEvent } from '../../eventkit/eventStore';
import { useLocationText } from '../../eventkit/locationText';
import { eventPriceText } from '../../eventkit/tiers';
import { blendOver, ROW_GAP, SIGNAL_COLORS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { SmartImage } from '../../ui/media/SmartImage';
import { FadeInView } from '../../ui/motion/FadeInView';
import { Pill } from '../../ui/Pill';
import { Text } from '../../ui/Text';
import { getIcon } from '../map/categoryIcons';
import { CategoryLabel, shortDateAndTime } from './ScoutEventRow';

interface Props {
  event: Event;
  isPlanned: boolean;
  onTogglePlan: () => void;
  onView: () => void;
  onClose: () => void;
}

/** Short card of the selected event. */
export function MiniVibeCard({ event: initialEvent, isPlanned, onTogglePlan, onView, onClose }: Props) {
  const event = useEvent(initialEvent);
  const colors = useColors();
  const money = useCurrency().format;
  const picture = eventImageUrl(event);
  const locationText = useLocationText(event);
  return (
    <FadeInView key={event.id}>
      <View
        role="group"
        aria-label={event.title ?? undefined}
        style={[
          styles.card,
          { backgroundColor: colors.surface, borderColor: colors.edge, borderTopColor: colors.edgeTop },
        ]}
      >
        <View style={styles.top}>
          {picture ? (
            <SmartImage source={thumb.thumbnail(picture)} style={styles.picture} />
          ) : (
            <View style={[styles.picture, styles.middle, { backgroundColor: colors.tint }]}>
              <Icon name={getIcon(event.category)} material size={34} color="primaryInk" />
            </View>
          )}
          <View style={styles.text}>
            <CategoryLabel event={event} />
            <Text variant="cardTitle" numberOfLines={2}>
              {event.title || 'Untitled Yolv'}
            </Text>
            <EventFact icon="calendar">
              <Text variant="caption" numberOfLines={1} style={styles.shrink}>
                {shortDateAndTime(event)}
              </Text>
            </EventFact>
            {!!locationText && (
              <EventFact icon="map-pin">
                <EventLocationText event={event} variant="caption" />
              </EventFact>
            )}
          </View>
          <IconButton icon="x" label="Close this event" kind="plain" onPress={onClose} style={styles.close} />
        </View>
        <View style={styles.foot}>
          <Text variant="number" numberOfLines={1} style={styles.price}>
            {eventPriceText(event, money)}
          </Text>
          {event.vibe_count > 0 && (
            <View style={styles.fact} role="img" aria-label={pluralize(event.vibe_count, 'vibe')}>
              <Icon name="zap" size={14} color="primaryInk" />
              <Text variant="caption" style={styles.vibes}>
                {event.vibe_count}
              </Text>
            </View>
          )}
          <View style={styles.space} />
          <Pill
            label={isPlanned ? 'Planned' : 'Plan'}
            icon={isPlanned ? 'check' : 'plus'}
            color={SIGNAL_COLORS.success}
            selected={isPlanned}
            onPress={onTogglePlan}
            style={[
              styles.button,
              !isPlanned && { backgroundColor: blendOver(colors.fillStrong, colors.surface) },
            ]}
          />
          <Button label="View" kind="smallSoft" onPress={onView} style={styles.button} />
        </View>
      </View>
    </FadeInView>
  );
}

function EventFact({ icon, children }: { icon: string; children: ReactNode }) {
  return (
    <View style={styles.fact}>
      <Icon name={icon} size={14} color="muted" />
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: 22, borderWidth: 1, padding: SPACING.sm, gap: ROW_GAP },
  top: { flexDirection: 'row', gap: ROW_GAP },
  picture: { width: 104, height: 104, borderRadius: 14 },
  middle: { alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, minWidth: 0, gap: SPACING.xs, paddingTop: SPACING.xs },
  close: { marginLeft: -ROW_GAP, marginTop: -2 },
  fact: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  shrink: { flexShrink: 1 },
  foot: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, paddingLeft: 6 },
  price: { flexShrink: 1 },
  vibes: { fontWeight: '700' },
  space: { flex: 1 },
  button: { minHeight: 40, borderRadius: 20, paddingHorizontal: 18 },
});
