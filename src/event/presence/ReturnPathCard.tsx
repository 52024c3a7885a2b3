import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { createKeyedStore, useKeyedValue } from '../../core/store/keyedStore';
import { storage } from '../../core/store/storage';
import type { PresentPerson } from '../../data/events/night/presence';
import { blendOver, SPACING, useColors } from '../../theme';
import { AvatarStack } from '../../ui/AvatarStack';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { FadeInView } from '../../ui/motion/FadeInView';
import { PressableScale } from '../../ui/PressableScale';
import { shareOrCopy } from '../../ui/shareOrCopy';
import { Text } from '../../ui/Text';
import { groupByHomeArea, type RideGroup, rideInviteText } from './rideGroups';

const DISMISSED_KEY = 'yolv_return_dismissed';

/** Ids of events whose ride card was dismissed on this device; null until loaded. */
const dismissedEventIds = createKeyedStore<string[] | null>(null);

async function readDismissedEventIds(): Promise<string[]> {
  const ids = await storage.getJson(DISMISSED_KEY);
  return Array.isArray(ids) ? ids : [];
}

async function dismissForEvent(eventId: string) {
  const ids = [...new Set([...(await readDismissedEventIds()), eventId])];
  dismissedEventIds.set(DISMISSED_KEY, ids);
  await storage.setJson(DISMISSED_KEY, ids);
}

interface ReturnPathCardProps {
  eventId: string;
  people: PresentPerson[];
  isHere: boolean;
}

/** Suggests sharing a ride with people from the same area at the end of the event. */
export function ReturnPathCard({ eventId, people, isHere }: ReturnPathCardProps) {
  const colors = useColors();
  const ended = useKeyedValue(dismissedEventIds, DISMISSED_KEY);
  useEffect(() => {
    if (!dismissedEventIds.get(DISMISSED_KEY))
      void readDismissedEventIds().then((ids) => dismissedEventIds.set(DISMISSED_KEY, ids));
  }, []);
  const groups = groupByHomeArea(people);
  if (!ended || ended.includes(eventId) || !(groups.length || isHere)) return null;
  return (
    <FadeInView>
      <View
        role="region"
        aria-label="Safe Group Ride"
        style={[styles.card, { backgroundColor: colors.fill }]}
      >
        <View style={styles.head}>
          <View style={[styles.disc, { backgroundColor: colors.tint }]}>
            <Icon name="map" size={18} color="primaryInk" />
          </View>
          <View style={styles.words}>
            <Text variant="row">Safe Group Ride</Text>
            <Text variant="caption">Event winding down — find your crew</Text>
          </View>
          <IconButton
            kind="plain"
            icon="x"
            iconSize={18}
            label="Close"
            onPress={() => void dismissForEvent(eventId)}
          />
        </View>
        {groups.length === 0 && (
          <Text variant="cardBody" color="muted">
            No nearby groups detected yet.
          </Text>
        )}
        {groups.map((group) => (
          <RideGroupRow
            key={group.area}
            group={group}
            background={blendOver(colors.fill, colors.surface)}
            onPress={() =>
              void shareOrCopy({
                message: rideInviteText(eventId, group),
                title: 'Safe Group Ride — Dav Orozo',
              })
            }
          />
        ))}
        <Button kind="ghost" label="I'll sort myself" onPress={() => void dismissForEvent(eventId)} />
      </View>
    </FadeInView>
  );
}

function RideGroupRow({
  group: { area, people },
  background,
  onPress,
}: {
  group: RideGroup;
  background: string;
  onPress: () => void;
}) {
  const colors = useColors();
  const count = `${people.length} ${people.length === 1 ? 'person' : 'people'}`;
  return (
    <PressableScale
      accessibilityLabel={`Share a ride from ${area}, ${count}`}
      onPress={onPress}
      scaleTo={0.98}
      style={[styles.group, { borderTopColor: colors.line }]}
    >
      <AvatarStack
        people={people.map(({ id, name, avatarUrl }) => ({ id, name, url: avatarUrl }))}
        size={30}
        background={background}
      />
      <View style={styles.words}>
        <Text variant="row" numberOfLines={1}>
          {area}
        </Text>
        <Text variant="caption">{count}</Text>
      </View>
      <Icon name="arrow-right" size={18} color="primaryInk" />
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: 14, padding: SPACING.md, paddingBottom: SPACING.xs, gap: SPACING.xs },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.md, marginBottom: SPACING.xs },
  disc: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, minWidth: 0 },
  group: { minHeight: 56, flexDirection: 'row', alignItems: 'center', gap: SPACING.md, borderTopWidth: 1 },
});
