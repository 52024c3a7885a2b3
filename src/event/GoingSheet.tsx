import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { tell } from '../core/tell';
import type { Event } from '../data/records';
import { openProfile } from '../shell/doors';
import { Sheet } from '../ui/overlay/Sheet';
import { PersonRow } from '../ui/PersonRow';
import { SkeletonRows } from '../ui/Skeleton';
import { Text } from '../ui/Text';
import { type Guest, readGoing } from './going';

const MOST = 50;

/** Who is going, read afresh on every opening. */
export function GoingSheet({
  event: { id: eventId, going },
  onClose,
}: {
  event: Event;
  onClose: () => void;
}) {
  const [people, setPeople] = useState<Guest[] | null>(null);
  useEffect(() => {
    let isOpen = true;
    void readGoing(eventId, MOST).then((read) => {
      if (!isOpen) return;
      if (read) return setPeople(read);
      tell('Could not load vibers list.', 'error');
      onClose();
    });
    return () => {
      isOpen = false;
    };
  }, [eventId]);
  return (
    <Sheet
      title={`Who's Locked In${people ? ` (${people.length})` : ''}`}
      label="Who's Locked In"
      maxHeight={0.7}
      onClose={onClose}
    >
      {!people && <SkeletonRows />}
      {people?.length === 0 && (
        <Text variant="cardBody" color="muted" center style={styles.empty}>
          No one has Vibed yet — be first!
        </Text>
      )}
      <View>
        {people?.map(({ id, username, avatar_url, vibe_score, identity_mode }) => (
          <PersonRow
            key={id}
            avatar={{ name: username, url: avatar_url, size: 40 }}
            title={`@${username ?? 'raroz'}`}
            caption={`⚡ ${vibe_score ?? 0} pts`}
            captionColor="primaryInk"
            // Behind an alias there is no profile to open.
            onPress={identity_mode === 'ghost' ? undefined : () => void openProfile(id)}
          />
        ))}
      </View>
      {!!people?.length && going > people.length && (
        <Text variant="caption" center style={styles.empty}>{`and ${going - people.length} more`}</Text>
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({ empty: { paddingVertical: 20 } });
