import { useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { type Doors, openDoors } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import type { TabProps } from '../../shell/tabs';
import { COLUMN, useRoles } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { Page } from '../../ui/Page';
import { useWindow } from '../../ui/useWindow';
import { ConversationList } from './ConversationList';

function openPartner() {
  const door = openDoors.get().findLast(({ name }) => name === 'conversation');
  return door ? (door.props as Doors['conversation']).partner.id : null;
}

/** The tab "Rezuva Vo": with whom one writes. On wide windows the conversation opens beside the list. */
export default function ChatsScreen({ onAuthRequired }: TabProps['chats']) {
  const roles = useRoles();
  const { wide } = useWindow();
  const { user } = useAuth();
  const partnerId = useSyncExternalStore(openDoors.watch, openPartner, openPartner);
  return (
    <Page background={<LiquidBackground intensity={0.7} />}>
      {user ? (
        <View style={styles.panes}>
          <ConversationList key={user.id} userId={user.id} openId={wide ? partnerId : null} />
          {wide && (
            <View style={[styles.beside, { borderLeftColor: roles.edge }]}>
              {!partnerId && <EmptyState icon="message-circle" title="Pick a conversation" />}
            </View>
          )}
        </View>
      ) : (
        <View style={styles.guest}>
          <EmptyState
            icon="message-circle"
            title="Sign in to see your Chats"
            message="Link up with other Ravazu in real time"
            action={{ label: 'Sign In', onPress: onAuthRequired }}
          />
        </View>
      )}
    </Page>
  );
}

const styles = StyleSheet.create({
  panes: { flex: 1, flexDirection: 'row' },
  // As wide as the conversation that opens over it: nothing moves then.
  beside: { width: COLUMN.sheet, flexShrink: 1, justifyContent: 'center', borderLeftWidth: 1 },
  guest: { flex: 1, justifyContent: 'center' },
});
