/*
 * Shows a person's profile in a sheet, from the first skeleton to the finished page with header,
 * summary, counts and tabs. One hook supplies the profile, and the child components receive its
 * result, so they agree on what is loaded, blocked or followed. The state kept here covers just
 * the chosen tab and whether the cover has scrolled away. The buttons for sharing, the menu and
 * closing lie above the scrolling content and stay in place.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { APP_WEB_URL } from '../../core/settings/settings';
import { formatCount } from '../../core/text/formatCount';
import { floorScore } from '../../data/people/ranks';
import { openScreen, openSignIn, type ScreenProps } from '../../shell/screens';
import { GUTTER, SPACING, useColors } from '../../theme';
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
import { PassportTab } from './PassportTab';
import { PersonActions } from './PersonActions';
import { COVER_HEIGHT, PersonHeader } from './PersonHeader';
import { PersonInterests } from './PersonInterests';
import { PersonMenu } from './PersonMenu';
import { PersonSummary } from './PersonSummary';
import { UnblockButton } from './UnblockButton';
import { usePersonProfile } from './usePersonProfile';

/**
 * These keys tie the tab items to the content rendered below them; a new tab needs a key here, an
 * item and a branch.
 */
type ProfileTabKey = 'events' | 'passport' | 'about';
/**
 * Height of the band behind the top buttons, which end at 14 + 40 = 54. The band appears once the
 * offset exceeds 128 - 62 = 66, when the cover's lower edge has moved up past that of the band.
 */
const TOP_BUTTONS_HEIGHT = 62;

/** Profile of a person: bio, follow state, events, passport and details. */
export default function RarozProfileModal({ userId, user, onClose }: ScreenProps<'profile'>) {
  const profile = usePersonProfile(userId, user);
  // The person has three states that must be kept apart: undefined while nothing is known, null if
  // the profile can't be seen, and otherwise the record, which may still be incomplete.
  const { person, state, events, stamps } = profile;
  const [tab, setTab] = useState<ProfileTabKey>('events');
  // A boolean instead of the offset, because the scroll handler runs often and the sheet needs to
  // change only when the threshold is crossed.
  const [isCoverGone, setCoverGone] = useState(false);
  const colors = useColors();
  // The fallback also covers an empty username, and ends up in the title and text that are shared.
  const name = person?.username || 'raroz';
  // Wait for the bio, which would push down the content below it.
  const isKnown = profile.isRead || state !== 'loading';

  /**
   * The profile isn't visible, for example in incognito mode, but the person may still see the user's
   * location or share a booking with them: keep the report and block menu.
   */
  const isReachable = person === null && !profile.isBlocked && (profile.follows || !!user?.username);

  // In ghost mode the name is an alias, so the link carries the user id instead. The message and
  // title still show the alias.
  const share = () =>
    shareOrCopy({
      message: `Check out @${name}'s profile on Dav Orozo!\n${APP_WEB_URL}/profile/${profile.isGhost ? userId : name}`,
      title: `@${name}'s Profile`,
    });
  // Returns a handler for the given list instead of opening it right away. Signed-out users get
  // the sign-in prompt, and a total of null is passed on as undefined.
  const openFollows = (mode: 'followers' | 'following') => () =>
    profile.viewerId
      ? openScreen('followList', { userId, mode, total: profile[mode] ?? undefined })
      : openSignIn('Sign in to see who follows whom');
  // Only undefined counts as missing: it shows a skeleton while the value is still coming and a
  // dash once loading has ended. A score of 0 or null passes through the && in the stats below
  // without floorScore and is formatted here, so 0 never turns into a dash.
  const count = (value: number | null | undefined, isComing: boolean) => {
    if (value !== undefined) return formatCount(value);
    return isComing ? <Skeleton width={34} height={18} /> : '–';
  };
  // A total of 12 gives "Events (12)" and 0 gives "Events (0)", while undefined leaves the bare
  // label. The passport uses this to show no number to signed-out users.
  const listed = (label: string, total: number | undefined) =>
    total === undefined ? label : `${label} (${total})`;

  // The branches exclude each other by the state of the person. An error fills the page only if
  // there is no person to show; otherwise it becomes an inline message and the known content
  // stays. For null, the viewer decides between a sign-in prompt and "not found". EventsTab has
  // the user id as its key, so its own state starts afresh when the sheet shows someone else. The
  // band is rendered before the buttons, which keeps them on top of it.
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
        onScroll={({ nativeEvent }) =>
          setCoverGone(nativeEvent.contentOffset.y > COVER_HEIGHT - TOP_BUTTONS_HEIGHT)
        }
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
            onRetry={profile.reload}
            style={styles.alone}
          />
        )}
        {person === null && !profile.viewerId && (
          <EmptyState
            icon="user"
            title="Sign in to see this profile"
            message="Without an account you see only some of those who post events or reels."
            action={{ label: 'Sign in', onPress: () => openSignIn() }}
            style={styles.alone}
          />
        )}
        {person === null && !!profile.viewerId && (
          <View style={styles.alone}>
            <EmptyState
              icon="user-x"
              title="Profile not found"
              message="This profile is gone, or its owner does not want to be seen right now."
            />
            {profile.isBlocked && <UnblockButton userId={userId} style={styles.unblock} />}
            {isReachable && (
              <View style={styles.page}>
                <PersonActions userId={userId} person={profile} />
              </View>
            )}
          </View>
        )}
        {person && (
          <>
            <PersonHeader userId={userId} person={profile} />
            <View style={styles.page}>
              <PersonSummary personProfile={profile} />
              {state === 'error' && (
                <InlineError title="The rest could not be loaded" onRetry={profile.reload} />
              )}
              <StatRow
                stats={[
                  {
                    label: 'Voru Score',
                    value: count(person.vibe_score && floorScore(person.vibe_score), state === 'loading'),
                  },
                  ...(profile.isGhost
                    ? []
                    : [
                        {
                          label: 'Followers',
                          value: count(profile.followers, profile.isFollowStateLoading),
                          onPress: openFollows('followers'),
                        },
                        {
                          label: 'Following',
                          value: count(profile.following, profile.isFollowStateLoading),
                          onPress: openFollows('following'),
                        },
                        { label: 'Zuzez', value: count(events.total, events.state === 'loading') },
                      ]),
                ]}
              />
              {isKnown ? <PersonInterests interests={person.interests} /> : <SkeletonRows count={3} />}
            </View>
            {isKnown && (
              <>
                <Tabs<ProfileTabKey>
                  label="Profile"
                  value={tab}
                  onChange={setTab}
                  items={[
                    { key: 'events', label: listed('Events', events.total) },
                    {
                      key: 'passport',
                      label: listed('Passport', profile.viewerId ? stamps.value?.length : undefined),
                    },
                    { key: 'about', label: 'About' },
                  ]}
                  style={styles.tabs}
                />
                <View style={styles.tab}>
                  {tab === 'events' && <EventsTab key={userId} events={events} isOwn={profile.isOwn} />}
                  {tab === 'passport' && <PassportTab stamps={stamps} isSignedOut={!profile.viewerId} />}
                  {tab === 'about' && <AboutTab person={person} />}
                </View>
              </>
            )}
          </>
        )}
      </ScrollView>
      {/* Covers content that scrolls below the buttons. */}
      {isCoverGone && <View style={[styles.band, { backgroundColor: colors.surface }]} />}
      <View style={styles.buttons}>
        {person && <IconButton kind="scrim" size={40} icon="share-2" label="Share profile" onPress={share} />}
        {(person || isReachable) && <PersonMenu userId={userId} person={profile} onClose={onClose} />}
        <IconButton kind="scrim" size={40} icon="x" label="Close" onPress={onClose} />
      </View>
    </Sheet>
  );
}

/**
 * The top padding of 56 keeps content without a cover clear of the buttons, which end at 54. Their
 * container uses box-none, so touches between the buttons still reach the page below.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  end: { paddingBottom: SPACING.xxl },
  alone: { paddingTop: 56 },
  unblock: { alignSelf: 'center' },
  page: { paddingHorizontal: SPACING.lg, gap: GUTTER },
  tabs: { marginTop: SPACING.sm },
  tab: { paddingHorizontal: SPACING.lg, paddingTop: 12 },
  band: { position: 'absolute', top: 0, left: 0, right: 0, height: TOP_BUTTONS_HEIGHT },
  buttons: {
    position: 'absolute',
    top: 14,
    right: 12,
    flexDirection: 'row',
    gap: SPACING.sm,
    pointerEvents: 'box-none',
  },
});
