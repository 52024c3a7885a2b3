/*
 * Puts the conversations and the crew feed behind one header and switches between them, or asks
 * guests to sign in. The open partner's id is read from the screen stack and handed down only in
 * wide windows, where it marks the row and clears the hint in the side pane. Conversations are
 * loaded above both segments, so the header can count requests from the same rows that the list
 * shows. The crew feed is first mounted when it is chosen and then stays mounted, hidden or shown.
 */
import { Activity, useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { openSignIn, type ScreenParams, screenStack } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import type { TabProps } from '../../shell/tabs';
import { COLUMN_WIDTH, GUTTER, SPACING, useColors } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { LazySection } from '../../ui/LazySection';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { ScreenContainer } from '../../ui/ScreenContainer';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { Tabs } from '../../ui/Tabs';
import { useWindow } from '../../ui/useWindow';
import { ConversationList } from './ConversationList';
import { isPendingRequest } from './conversations';
import { CREW_PEOPLE_WIDTH } from './crewPeopleWidth';
import { RequestCountLabel } from './RequestCountLabel';
import { useConversations } from './useConversations';

/**
 * Finds the topmost conversation, even if another screen lies above it. It returns an id rather
 * than an object because useSyncExternalStore compares snapshots with Object.is: a string stays
 * equal while the same partner is open, whereas a new object on each read would cause endless
 * renders.
 */
function getOpenPartnerId() {
  const conversation = screenStack.get().findLast(({ name }) => name === 'conversation');
  return conversation ? (conversation.props as ScreenParams['conversation']).partner.id : null;
}

/**
 * Shared by the guest view and the signed-in view, so both show the same title.
 */
const CHATS_HEADER = { title: 'Rezuva Vo', caption: 'Chats and your crew' };

/**
 * Tab "Rezuva Vo": conversations and the crew feed. In wide windows the conversation opens beside the list.
 */
export default function ChatsScreen({ isCrewRequested, onCrewShown }: TabProps['chats']) {
  const { isWide } = useWindow();
  const { user } = useAuth();
  const partnerId = useSyncExternalStore(screenStack.watch, getOpenPartnerId, getOpenPartnerId);
  // The key remounts ChatsAndCrew when the account changes, so the previous user's segment, search
  // text and unread filter are dropped.
  return (
    <ScreenContainer background={<LiquidBackground intensity={0.7} />}>
      {user ? (
        <View style={styles.panes}>
          <ChatsAndCrew
            key={user.id}
            userId={user.id}
            openId={isWide ? partnerId : null}
            isCrewRequested={isCrewRequested}
            onCrewShown={onCrewShown}
          />
        </View>
      ) : (
        <View style={[styles.list, styles.head]}>
          <ScreenHeader {...CHATS_HEADER} />
          <EmptyState
            icon="message-circle"
            title="Sign in to see your Chats"
            message="Link up with other Ravazu in real time"
            action={{ label: 'Sign in', onPress: () => openSignIn() }}
            style={styles.guest}
          />
        </View>
      )}
    </ScreenContainer>
  );
}

/**
 * `as const` keeps the keys as literals; the type of `segment` is derived from them, so a new
 * entry here widens that type too.
 */
const SEGMENTS = [
  { key: 'chats', label: 'Chats', icon: 'message-circle' },
  { key: 'crew', label: 'Crew', icon: 'users' },
] as const;

/**
 * The dynamic import keeps the crew feed's module from loading until this function is called.
 * Defined outside the component, it is the same function in every render.
 */
const loadCrewFeed = () => import('../crew/CrewFeedScreen');

interface ChatsAndCrewProps extends Pick<TabProps['chats'], 'isCrewRequested' | 'onCrewShown'> {
  userId: string;
  /**
   * Null in a narrow window, even if a conversation is on the stack, or when none is open.
   */
  openId: string | null;
}

/**
 * Switches between conversations and the crew feed. The hidden one keeps its scroll position and is
 * suspended.
 */
function ChatsAndCrew({ userId, openId, isCrewRequested, onCrewShown }: ChatsAndCrewProps) {
  const [segment, setSegment] = useState<(typeof SEGMENTS)[number]['key']>('chats');
  // Turns true on the first visit to the crew feed and is never reset. Without it, the feed would
  // either mount before anyone asks for it or lose its scroll position on each switch.
  const [hasCrew, setHasCrew] = useState(false);
  // Called outside the Activity below, because a hidden Activity cleans up its effects. Here, live
  // updates and the request count go on while the crew feed is shown.
  const list = useConversations(userId);
  // Counts from `rows`, not `results`, so a search or the unread filter doesn't change the number.
  // Requests from deleted partners are left out.
  const requests = list.rows.filter(
    (conversation) => isPendingRequest(conversation, userId) && !conversation.partner.is_deleted,
  ).length;
  const colors = useColors();
  const { isWide } = useWindow();
  // Measured from the header and passed to the crew feed only in the split layout, where the
  // header lies over the feed and takes no space from it. It is 0 until the first layout.
  const [headHeight, setHeadHeight] = useState(0);
  const isCrew = segment === 'crew';
  // Two columns: the followed people below the header, their events beside them.
  const isSplit = isWide && isCrew;
  const show = (next: typeof segment) => {
    setSegment(next);
    if (next === 'crew') setHasCrew(true);
  };
  // An effect event sees the latest `onCrewShown` without making it a dependency, so a new
  // callback from the parent doesn't run the effect again.
  const showCrew = useEffectEvent(() => {
    show('crew');
    onCrewShown();
  });
  // Runs on mount as well, so a request made before this component exists still opens the crew
  // feed. A request that merely stays true across renders doesn't switch back a user who has since
  // returned to the chats.
  useEffect(() => {
    if (isCrewRequested) showCrew();
  }, [isCrewRequested]);
  return (
    <>
      <View style={styles.list}>
        <View
          onLayout={({ nativeEvent }) => setHeadHeight(nativeEvent.layout.height)}
          style={[styles.head, isSplit && styles.crewHead]}
        >
          <ScreenHeader
            {...CHATS_HEADER}
            caption={
              <>
                {CHATS_HEADER.caption}
                {requests > 0 && !isCrew && <RequestCountLabel count={requests} />}
              </>
            }
          />
          <Tabs label="Rezuva Vo" items={SEGMENTS} value={segment} onChange={show} />
        </View>
        <View style={isCrew ? styles.hidden : styles.list}>
          <Activity mode={isCrew ? 'hidden' : 'visible'}>
            <ConversationList userId={userId} list={list} openPartnerId={openId} />
          </Activity>
        </View>
        {hasCrew && (
          <View style={!isCrew ? styles.hidden : isSplit ? StyleSheet.absoluteFill : styles.list}>
            <Activity mode={isCrew ? 'visible' : 'hidden'}>
              <LazySection
                load={loadCrewFeed}
                label="Crew Feed"
                props={{ userId, headHeight: isSplit ? headHeight : null }}
                errorStyle={styles.fault}
              />
            </Activity>
          </View>
        )}
      </View>
      {isWide && !isCrew && (
        <View style={[styles.beside, { borderLeftColor: colors.edge }]}>
          {!openId && <EmptyState icon="message-circle" title="Pick a conversation" />}
        </View>
      )}
    </>
  );
}

/**
 * `crewHead` needs its zIndex because the split crew feed fills the whole pane and comes later in
 * the tree, so it would otherwise cover the header and its tabs.
 */
const styles = StyleSheet.create({
  list: { flex: 1, minWidth: 0 },
  hidden: { display: 'none' },
  fault: { margin: GUTTER },
  head: { width: '100%', maxWidth: COLUMN_WIDTH.feed, alignSelf: 'center', paddingTop: SPACING.sm },
  crewHead: { width: CREW_PEOPLE_WIDTH, alignSelf: 'flex-start', zIndex: 1 },
  panes: { flex: 1, flexDirection: 'row' },
  // Same width as the conversation that opens here, so that the layout doesn't shift.
  beside: { width: COLUMN_WIDTH.sheet, flexShrink: 1, justifyContent: 'center', borderLeftWidth: 1 },
  guest: { flex: 1, justifyContent: 'center' },
});
