import { Activity, useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { type Doors, openDoors, openSignIn } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import type { TabProps } from '../../shell/tabs';
import { COLUMN, GUTTER, SPACING, useRoles } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { LateSection } from '../../ui/LateSection';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { Page } from '../../ui/Page';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { Tabs } from '../../ui/Tabs';
import { useWindow } from '../../ui/useWindow';
import { ConversationList } from './ConversationList';
import { isRequest } from './conversations';
import { CREW_PEOPLE } from './crewWidth';
import { RequestCount } from './RequestCount';
import { useConversations } from './useConversations';

function openPartner() {
  const door = openDoors.get().findLast(({ name }) => name === 'conversation');
  return door ? (door.props as Doors['conversation']).partner.id : null;
}

const HEADER = { title: 'Rezuva Vo', caption: 'Chats and your crew' };

/** The tab "Rezuva Vo": with whom one writes. On wide windows the conversation opens beside the list. */
export default function ChatsScreen({ isCrewAsked, onCrewShown }: TabProps['chats']) {
  const { wide } = useWindow();
  const { user } = useAuth();
  const partnerId = useSyncExternalStore(openDoors.watch, openPartner, openPartner);
  return (
    <Page background={<LiquidBackground intensity={0.7} />}>
      {user ? (
        <View style={styles.panes}>
          <Segments
            key={user.id}
            userId={user.id}
            openId={wide ? partnerId : null}
            isCrewAsked={isCrewAsked}
            onCrewShown={onCrewShown}
          />
        </View>
      ) : (
        <View style={[styles.list, styles.head]}>
          <ScreenHeader {...HEADER} />
          <EmptyState
            icon="message-circle"
            title="Sign in to see your Chats"
            message="Link up with other Ravazu in real time"
            action={{ label: 'Sign in', onPress: () => openSignIn() }}
            style={styles.guest}
          />
        </View>
      )}
    </Page>
  );
}

const SEGMENTS = [
  { key: 'chats', label: 'Chats', icon: 'message-circle' },
  { key: 'crew', label: 'Crew', icon: 'users' },
] as const;

const crewFeed = () => import('../crew/CrewFeedScreen');

interface SegmentsProps extends Pick<TabProps['chats'], 'isCrewAsked' | 'onCrewShown'> {
  userId: string;
  openId: string | null;
}

/** With whom one writes, and what one's people do. The one that is not looked at keeps its place and runs nothing. */
function Segments({ userId, openId, isCrewAsked, onCrewShown }: SegmentsProps) {
  const [segment, setSegment] = useState<(typeof SEGMENTS)[number]['key']>('chats');
  const [hasCrew, setHasCrew] = useState(false);
  const list = useConversations(userId);
  const requests = list.rows.filter((conversation) => isRequest(conversation, userId)).length;
  const roles = useRoles();
  const { wide } = useWindow();
  const [headHeight, setHeadHeight] = useState(0);
  const isCrew = segment === 'crew';
  // The crew's people stand below the header, their events beside both.
  const isSplit = wide && isCrew;
  const show = (next: typeof segment) => {
    setSegment(next);
    if (next === 'crew') setHasCrew(true);
  };
  const showCrew = useEffectEvent(() => {
    show('crew');
    onCrewShown();
  });
  useEffect(() => {
    if (isCrewAsked) showCrew();
  }, [isCrewAsked]);
  return (
    <>
      <View style={styles.list}>
        <View
          onLayout={({ nativeEvent }) => setHeadHeight(nativeEvent.layout.height)}
          style={[styles.head, isSplit && styles.crewHead]}
        >
          <ScreenHeader
            {...HEADER}
            caption={
              <>
                {HEADER.caption}
                {requests > 0 && !isCrew && <RequestCount count={requests} />}
              </>
            }
          />
          <Tabs label="Rezuva Vo" items={SEGMENTS} value={segment} onChange={show} />
        </View>
        <View style={isCrew ? styles.hidden : styles.list}>
          <Activity mode={isCrew ? 'hidden' : 'visible'}>
            <ConversationList userId={userId} list={list} openId={openId} />
          </Activity>
        </View>
        {hasCrew && (
          <View style={!isCrew ? styles.hidden : isSplit ? StyleSheet.absoluteFill : styles.list}>
            <Activity mode={isCrew ? 'visible' : 'hidden'}>
              <LateSection
                load={crewFeed}
                label="Crew Feed"
                given={{ userId, headHeight: isSplit ? headHeight : null }}
                faultStyle={styles.fault}
              />
            </Activity>
          </View>
        )}
      </View>
      {wide && !isCrew && (
        <View style={[styles.beside, { borderLeftColor: roles.edge }]}>
          {!openId && <EmptyState icon="message-circle" title="Pick a conversation" />}
        </View>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  list: { flex: 1, minWidth: 0 },
  hidden: { display: 'none' },
  fault: { margin: GUTTER },
  head: { width: '100%', maxWidth: COLUMN.feed, alignSelf: 'center', paddingTop: SPACING.sm },
  crewHead: { width: CREW_PEOPLE, alignSelf: 'flex-start', zIndex: 1 },
  panes: { flex: 1, flexDirection: 'row' },
  // As wide as the conversation that opens over it: nothing moves then.
  beside: { width: COLUMN.sheet, flexShrink: 1, justifyContent: 'center', borderLeftWidth: 1 },
  guest: { flex: 1, justifyContent: 'center' },
});
