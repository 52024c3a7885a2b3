import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { useLatest } from '../../core/hooks/useLatest';
import { openConversation, openProfile } from '../../shell/screens';
import { SPACING } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { IconButton } from '../../ui/IconButton';
import { ListStates, type LoadState } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { PersonRow } from '../../ui/PersonRow';

const readMutualsOnline = () =>
  callRead('readMutualsOnline', () => backendClient.rpc('mutuals_online').limit(200));

type Mutual = NonNullable<Awaited<ReturnType<typeof readMutualsOnline>>>[number];

/** Lists mutual followers who are online. Refetched each time it opens. */
export default function MutualsOnlineSheet({ onClose }: { onClose: () => void }) {
  const [people, setPeople] = useState<Mutual[]>([]);
  const [state, setState] = useState<LoadState>('loading');
  const start = useLatest();
  const read = async () => {
    const isLatest = start();
    setState('loading');
    const response = await readMutualsOnline();
    if (!isLatest()) return;
    if (response) setPeople(response);
    setState(response ? 'ready' : 'error');
  };
  const onMount = useEffectEvent(read);
  useEffect(() => void onMount(), []);

  return (
    <Sheet title="Mutuals Online Now" maxHeight={0.7} onClose={onClose}>
      <View style={styles.list}>
        <ListStates
          state={state}
          label="Mutuals"
          onRetry={read}
          empty={<EmptyState icon="wifi-off" title="No mutuals online right now" />}
        >
          {people.map((person) => (
            <PersonRow
              key={person.id}
              avatar={{ name: person.username, url: person.avatar_url, size: 40, online: true }}
              title={`@${person.username}`}
              caption={person.bio ?? undefined}
              onPress={() => void openProfile(person.id, person)}
              end={
                <IconButton
                  icon="message-circle"
                  label={`Message @${person.username}`}
                  onPress={() => {
                    onClose();
                    openConversation(person);
                  }}
                />
              }
            />
          ))}
        </ListStates>
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({ list: { gap: SPACING.xs } });
