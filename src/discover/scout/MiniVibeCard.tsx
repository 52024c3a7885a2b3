import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { counted } from '../../core/text/grouped';
import { thumb } from '../../core/text/thumb';
import type { Event } from '../../data/records';
import { useCurrency } from '../../device/useCurrency';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { useEvent } from '../../eventkit/eventStore';
import { usePlaceText } from '../../eventkit/otherCity';
import { PlaceText } from '../../eventkit/PlaceText';
import { eventPrice } from '../../eventkit/tiers';
import { over, ROW_GAP, SIGNAL, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { SmartImage } from '../../ui/media/SmartImage';
import { FadeInView } from '../../ui/motion/FadeInView';
import { Pill } from '../../ui/Pill';
import { Text } from '../../ui/Text';
import { getIcon } from '../map/categoryMarks';
import { CategoryLine, scoutTime } from './ScoutRow';

interface Props {
  event: Event;
  isPlanned: boolean;
  onTogglePlan: () => void;
  onView: () => void;
  onClose: () => void;
}

/** The chosen event, in short. */
export function MiniVibeCard({ event: given, isPlanned, onTogglePlan, onView, onClose }: Props) {
  const event = useEvent(given);
  const roles = useRoles();
  const money = useCurrency().format;
  const picture = eventImageUrl(event);
  const place = usePlaceText(event);
  return (
    <FadeInView key={event.id}>
      <View
        role="group"
        aria-label={event.title ?? undefined}
        style={[
          styles.card,
          { backgroundColor: roles.surface, borderColor: roles.edge, borderTopColor: roles.edgeTop },
        ]}
      >
        <View style={styles.top}>
          {picture ? (
            <SmartImage source={thumb.thumbnail(picture)} style={styles.picture} />
          ) : (
            <View style={[styles.picture, styles.middle, { backgroundColor: roles.tint }]}>
              <Icon name={getIcon(event.category)} material size={34} color="primaryInk" />
            </View>
          )}
          <View style={styles.text}>
            <CategoryLine event={event} />
            <Text variant="cardTitle" numberOfLines={2}>
              {event.title || 'Untitled Yolv'}
            </Text>
            <Fact icon="calendar">
              <Text variant="caption" numberOfLines={1} style={styles.shrink}>
                {scoutTime(event)}
              </Text>
            </Fact>
            {!!place && (
              <Fact icon="map-pin">
                <PlaceText event={event} variant="caption" />
              </Fact>
            )}
          </View>
          <IconButton icon="x" label="Close this event" kind="plain" onPress={onClose} style={styles.close} />
        </View>
        <View style={styles.foot}>
          <Text variant="number" numberOfLines={1} style={styles.price}>
            {eventPrice(event, money)}
          </Text>
          {event.vibe_count > 0 && (
            <View style={styles.fact} role="img" aria-label={counted(event.vibe_count, 'vibe')}>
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
            color={SIGNAL.success}
            selected={isPlanned}
            onPress={onTogglePlan}
            style={[styles.button, !isPlanned && { backgroundColor: over(roles.fillStrong, roles.surface) }]}
          />
          <Button label="View" kind="smallSoft" onPress={onView} style={styles.button} />
        </View>
      </View>
    </FadeInView>
  );
}

function Fact({ icon, children }: { icon: string; children: ReactNode }) {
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
