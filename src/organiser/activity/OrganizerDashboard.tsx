import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import type { EventCounts } from '../../data/events/eventCounts';
import type { EventSection } from '../../shell/slots';
import { SPACING } from '../../theme';
import { Badge } from '../../ui/Badge';
import { GlassView } from '../../ui/glass/GlassView';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { DashboardFigures } from './DashboardFigures';

/** How the event is doing, for its author. */
export default function OrganizerDashboard({ event }: EventSection) {
  const [isOpen, setOpen] = useState(false);
  const [known, setKnown] = useState<EventCounts>();
  return (
    <GlassView style={styles.card}>
      <PressableScale
        accessibilityLabel="Organizer Dashboard"
        accessibilityState={{ expanded: isOpen }}
        aria-expanded={isOpen}
        scaleTo={0.98}
        onPress={() => setOpen(!isOpen)}
        style={styles.head}
      >
        <Icon name="activity" size={20} color="primaryInk" />
        <View style={styles.title}>
          <Text variant="heading" numberOfLines={1}>
            Organizer Dashboard
          </Text>
          {!isOpen && known && (
            <Text variant="caption" numberOfLines={1}>
              {`${grouped(known.going)} going · ${grouped(known.door)} checked in · ${grouped(known.vibes)} vibes`}
            </Text>
          )}
        </View>
        <Badge count="LIVE" />
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={18} color="muted" />
      </PressableScale>
      {isOpen && <DashboardFigures event={event} known={known} onKnown={setKnown} />}
    </GlassView>
  );
}

const styles = StyleSheet.create({
  card: { paddingHorizontal: 14, paddingVertical: SPACING.sm },
  head: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: 10, borderRadius: 8 },
  title: { flex: 1, minWidth: 0 },
});
