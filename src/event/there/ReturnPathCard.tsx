import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { createKeyed, useKeyed } from '../../core/store/keyed';
import { storage } from '../../core/store/storage';
import type { Present } from '../../data/events/night/presence';
import { over, SPACING, useRoles } from '../../theme';
import { AvatarStack } from '../../ui/AvatarStack';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { FadeInView } from '../../ui/motion/FadeInView';
import { PressableScale } from '../../ui/PressableScale';
import { shareOrCopy } from '../../ui/shareOrCopy';
import { Text } from '../../ui/Text';
import { homeGroups, type RideGroup, rideText } from './ride';

const DISMISSED = 'yolv_return_dismissed';

/** The events whose ride this device wants to hear no more of; null until that was read. */
const dismissed = createKeyed<string[] | null>(null);

async function readDismissed(): Promise<string[]> {
  const ids = await storage.getJson(DISMISSED);
  return Array.isArray(ids) ? ids : [];
}

async function dismiss(eventId: string) {
  const ids = [...new Set([...(await readDismissed()), eventId])];
  dismissed.set(DISMISSED, ids);
  await storage.setJson(DISMISSED, ids);
}

interface Props {
  eventId: string;
  people: Present[];
  isHere: boolean;
}

/** At the end of the night: who goes the same way, to ride home together. */
export function ReturnPathCard({ eventId, people, isHere }: Props) {
  const roles = useRoles();
  const ended = useKeyed(dismissed, DISMISSED);
  useEffect(() => {
    if (!dismissed.get(DISMISSED)) void readDismissed().then((ids) => dismissed.set(DISMISSED, ids));
  }, []);
  const groups = homeGroups(people);
  if (!ended || ended.includes(eventId) || !(groups.length || isHere)) return null;
  return (
    <FadeInView>
      <View role="region" aria-label="Safe Group Ride" style={[styles.card, { backgroundColor: roles.fill }]}>
        <View style={styles.head}>
          <View style={[styles.disc, { backgroundColor: roles.tint }]}>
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
            onPress={() => void dismiss(eventId)}
          />
        </View>
        {groups.length === 0 && (
          <Text variant="cardBody" color="muted">
            No nearby groups detected yet.
          </Text>
        )}
        {groups.map((group) => (
          <GroupRow
            key={group.area}
            group={group}
            ground={over(roles.fill, roles.surface)}
            onPress={() =>
              void shareOrCopy({
                message: rideText(eventId, group),
                title: 'Safe Group Ride — Dav Orozo',
              })
            }
          />
        ))}
        <Button kind="ghost" label="I'll sort myself" onPress={() => void dismiss(eventId)} />
      </View>
    </FadeInView>
  );
}

function GroupRow({
  group: { area, people },
  ground,
  onPress,
}: {
  group: RideGroup;
  ground: string;
  onPress: () => void;
}) {
  const roles = useRoles();
  const count = `${people.length} ${people.length === 1 ? 'person' : 'people'}`;
  return (
    <PressableScale
      accessibilityLabel={`Share a ride from ${area}, ${count}`}
      onPress={onPress}
      scaleTo={0.98}
      style={[styles.group, { borderTopColor: roles.line }]}
    >
      <AvatarStack
        people={people.map(({ id, name, avatarUrl }) => ({ id, name, url: avatarUrl }))}
        size={30}
        ground={ground}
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
