import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { APP_WEB_URL } from '../../core/settings/settings';
import { countText } from '../../core/text/countText';
import { wholeScore } from '../../data/people/ranks';
import { type DoorProps, openDoor } from '../../shell/doors';
import { GUTTER, SPACING, useRoles } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { IconButton } from '../../ui/IconButton';
import { InlineError } from '../../ui/InlineError';
import { SkeletonProfile } from '../../ui/motion/SkeletonProfile';
import { Sheet } from '../../ui/overlay/Sheet';
import { Skeleton, SkeletonRows } from '../../ui/Skeleton';
import { StatRow } from '../../ui/StatRow';
import { shareOrCopy } from '../../ui/shareOrCopy';
import { Tabs } from '../../ui/Tabs';
import { AboutTab } from './AboutTab';
import { EventsTab } from './EventsTab';
import { Interests } from './Interests';
import { PassportTab } from './PassportTab';
import { PersonActions } from './PersonActions';
import { COVER, PersonHead } from './PersonHead';
import { PersonMenu } from './PersonMenu';
import { PersonWords } from './PersonWords';
import { UnblockButton } from './UnblockButton';
import { usePerson } from './usePerson';

type Tab = 'events' | 'passport' | 'about';
/** What the buttons at the top take. */
const BAND = 62;

/** A person: who they are, how the viewer stands to them, what they post and where they have been. */
export default function RarozProfileModal({ userId, user, onClose }: DoorProps<'profile'>) {
  const shown = usePerson(userId, user);
  const { person, state, events, stamps } = shown;
  const [tab, setTab] = useState<Tab>('events');
  const [isCoverGone, setCoverGone] = useState(false);
  const roles = useRoles();
  const name = person?.username || 'raroz';
  // What they say of themselves would push down what stands below it.
  const isKnown = shown.isRead || state !== 'loading';

  /** There is no profile to see, but they may read where the viewer is, or come by a booking. */
  const isReachable = person === null && !shown.isBlocked && (shown.follows || !!user?.username);

  const share = () =>
    shareOrCopy({
      message: `Check out @${name}'s profile on Dav Orozo!\n${APP_WEB_URL}/profile/${shown.isGhost ? userId : name}`,
      title: `@${name}'s Profile`,
    });
  const openFollows = (mode: 'followers' | 'following') => () =>
    openDoor('followList', { userId, mode, total: shown[mode] ?? undefined });
  const count = (value: number | null | undefined, isComing: boolean) => {
    if (value !== undefined) return countText(value);
    return isComing ? <Skeleton width={34} height={18} /> : '–';
  };
  const listed = (label: string, total: number | undefined) =>
    total === undefined ? label : `${label} (${total})`;

  return (
    <Sheet
      maxHeight={0.9}
      label={person ? `@${name}` : 'Profile'}
      header={null}
      scroll={false}
      padded={false}
      onClose={onClose}
    >
      <ScrollView
        scrollEventThrottle={32}
        onScroll={({ nativeEvent }) => setCoverGone(nativeEvent.contentOffset.y > COVER - BAND)}
        style={styles.fill}
        contentContainerStyle={styles.end}
      >
        {person === undefined && state !== 'error' && (
          <View style={styles.alone}>
            <SkeletonProfile />
          </View>
        )}
        {person === undefined && state === 'error' && (
          <ErrorState
            title="This profile could not be loaded"
            message="Check your connection and try again."
            onRetry={shown.reload}
            style={styles.alone}
          />
        )}
        {person === null && (
          <View style={styles.alone}>
            <EmptyState
              icon="user-x"
              title="Profile not found"
              message="This profile is gone, or its owner does not want to be seen right now."
            />
            {shown.isBlocked && <UnblockButton userId={userId} style={styles.unblock} />}
            {isReachable && (
              <View style={styles.page}>
                <PersonActions userId={userId} shown={shown} />
              </View>
            )}
          </View>
        )}
        {person && (
          <>
            <PersonHead userId={userId} shown={shown} />
            <View style={styles.page}>
              <PersonWords shown={shown} />
              {state === 'error' && (
                <InlineError title="The rest could not be loaded" onRetry={shown.reload} />
              )}
              <StatRow
                stats={[
                  {
                    label: 'Voru Score',
                    value: count(person.vibe_score && wholeScore(person.vibe_score), state === 'loading'),
                  },
                  ...(shown.isGhost
                    ? []
                    : [
                        {
                          label: 'Followers',
                          value: count(shown.followers, shown.areTiesComing),
                          onPress: openFollows('followers'),
                        },
                        {
                          label: 'Following',
                          value: count(shown.following, shown.areTiesComing),
                          onPress: openFollows('following'),
                        },
                        { label: 'Zuzez', value: count(events.total, events.state === 'loading') },
                      ]),
                ]}
              />
              {isKnown ? <Interests interests={person.interests} /> : <SkeletonRows count={3} />}
            </View>
            {isKnown && (
              <>
                <Tabs<Tab>
                  label="Profile"
                  value={tab}
                  onChange={setTab}
                  items={[
                    { key: 'events', label: listed('Events', events.total) },
                    {
                      key: 'passport',
                      label: listed('Passport', shown.viewerId ? stamps.value?.length : undefined),
                    },
                    { key: 'about', label: 'About' },
                  ]}
                  style={styles.tabs}
                />
                <View style={styles.tab}>
                  {tab === 'events' && <EventsTab key={userId} events={events} isOwn={shown.isOwn} />}
                  {tab === 'passport' && <PassportTab stamps={stamps} isGuest={!shown.viewerId} />}
                  {tab === 'about' && <AboutTab person={person} />}
                </View>
              </>
            )}
          </>
        )}
      </ScrollView>
      {/* Scrolled below them, text couldn't be read. */}
      {isCoverGone && <View style={[styles.band, { backgroundColor: roles.surface }]} />}
      <View style={styles.buttons}>
        {person && <IconButton kind="scrim" size={40} icon="share-2" label="Share profile" onPress={share} />}
        {(person || isReachable) && <PersonMenu userId={userId} shown={shown} onClose={onClose} />}
        <IconButton kind="scrim" size={40} icon="x" label="Close" onPress={onClose} />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  end: { paddingBottom: SPACING.xxl },
  alone: { paddingTop: 56 },
  unblock: { alignSelf: 'center' },
  page: { paddingHorizontal: SPACING.lg, gap: GUTTER },
  tabs: { marginTop: SPACING.sm },
  tab: { paddingHorizontal: SPACING.lg, paddingTop: 12 },
  band: { position: 'absolute', top: 0, left: 0, right: 0, height: BAND },
  buttons: {
    position: 'absolute',
    top: 14,
    right: 12,
    flexDirection: 'row',
    gap: SPACING.sm,
    pointerEvents: 'box-none',
  },
});
