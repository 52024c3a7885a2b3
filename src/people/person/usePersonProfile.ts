import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useNow } from '../../core/hooks/useMinute';
import { createSessionGuard } from '../../core/store/userSession';
import { readHostedEvents } from '../../data/events/ownEvents';
import { readPassportStamps } from '../../data/events/stamps';
import { usePages } from '../../data/kit/usePages';
import { useRead } from '../../data/kit/useRead';
import { NotificationService } from '../../data/notifications/notificationService';
import { isBirthdayToday } from '../../data/people/birthdays';
import { isOnline } from '../../data/people/isOnline';
import { UserManager } from '../../data/people/userManager';
import { watchPresence } from '../../data/people/watchPresence';
import type { Event, Profile } from '../../data/records';
import { TalentEngine } from '../../data/sport/talentEngine';
import { eventStore, useIsEventListed, useIsFollowingHost } from '../../eventkit/eventStore';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { useIdentity } from '../../shell/identity/useIdentity';
import { useAuth } from '../../shell/session/useAuth';
import { useBlockChanges } from './useBlockChanges';

/** Data of a person's profile. Each part loads separately; data from the calling screen is shown at once. */
export function usePersonProfile(userId: string, initialProfile?: Partial<Profile>) {
  const { user, profile: ownProfile } = useAuth();
  const { applyProfilePrivacy } = useIdentity();
  const viewerId = user?.id ?? null;
  const isOwn = viewerId === userId;
  const subject = `${userId}:${viewerId}`;

  const profile = useRead(subject, () => UserManager.getProfile(userId));
  const followState = useRead(subject, async () => {
    const askedAt = Date.now();
    const isSame = createSessionGuard();
    const loadedFollowState = await UserManager.getTies(userId);
    if (loadedFollowState && isSame()) eventStore.learnFollow(userId, loadedFollowState.follows, askedAt);
    return loadedFollowState;
  });
  const events = usePages<Event>(
    `posted ${subject}`,
    async ({ from, size }) => {
      const askedAt = Date.now();
      const page = await readHostedEvents(userId, from, from + size - 1);
      if (page) eventStore.learn(page.rows, askedAt);
      return page;
    },
    { size: 30, isVisible: useIsEventListed() },
  );
  useLiveEvents({ onMissed: events.reload });
  // Attended events are visible to signed-in users only.
  const stamps = useRead(subject, async () => (viewerId ? readPassportStamps(userId) : []));
  const birthday = useRead(subject, async () => !!viewerId && !isOwn && UserManager.hasBirthday(userId));
  const player = useRead(subject, () => TalentEngine.findPlayerOf(userId));
  useBlockChanges((changed) => {
    if (changed === userId) followState.reload();
  });
  useNotifyProfileView(userId, !!viewerId && !isOwn, !!followState.value?.is_blocked);

  const follows = useIsFollowingHost(userId);
  const loadedProfile = profile.value && (isOwn ? profile.value : applyProfilePrivacy(profile.value, userId));
  const isGhost = !!loadedProfile && '_isGhost' in loadedProfile;
  // Refetch if the person stops sharing presence, because they may have switched to ghost mode, or if they
  // return from it.
  const presence = usePersonPresence(userId, isOwn ? null : viewerId, (isSilent) => {
    if (isSilent || !loadedProfile || isGhost) profile.reload();
  });
  const displayedProfile = loadedProfile === undefined ? initialProfile : loadedProfile;
  const currentPresence = presence ?? displayedProfile;
  // The loaded profile decides whether the events are visible.
  const isOpen = isOwn || !!loadedProfile;
  const isHidden = isGhost || (!isOwn && loadedProfile?.share_events === false);
  const followCounts = followState.value;

  const parts = [profile, followState, events, stamps];
  const { rows, total } = isHidden ? { rows: [], total: 0 } : events;
  const isOnlineNow = useNow((now) => isOnline(currentPresence, now));
  const hasOwnBirthday = useNow((now) => isBirthdayToday(ownProfile?.birth_date, now));
  const areRead = isHidden || events.state === 'ready' || events.rows.length > 0;

  return {
    viewerId,
    isOwn,
    isGhost,
    /** Null if the profile doesn't exist or isn't visible to the viewer; the caller's data while loading. */
    person: displayedProfile as Partial<NonNullable<typeof loadedProfile>> | null | undefined,
    /**
     * Recipient of messages. An alias can't receive any, but a booking or gig reveals the name to its
     * partner.
     */
    partner:
      loadedProfile === undefined || (loadedProfile && !isGhost)
        ? displayedProfile
        : initialProfile?.username && initialProfile.username !== loadedProfile?.username
          ? initialProfile
          : null,
    /** The full profile is loaded. */
    isRead: !!loadedProfile,
    state: profile.state,
    follows,
    /** False while the follow state is unknown, to avoid showing "Follow" for a followed person. */
    isFollowStateKnown: follows || !!followCounts,
    isMutual: follows && !!followCounts?.follows_back,
    isBlocked: !!followCounts?.is_blocked,
    isFollowStateLoading: followState.state === 'loading',
    // Adjust the count for a follow that was tapped since.
    followers:
      followCounts &&
      Math.max(0, (followCounts.followers ?? 0) + Number(follows) - Number(followCounts.follows)),
    following: followCounts && (followCounts.following ?? 0),
    isOnline: loadedProfile?.show_online !== false && isOnlineNow,
    lastSeen: currentPresence?.last_seen ?? null,
    /** `total` is undefined until it is loaded. */
    events: isOpen
      ? { ...events, rows, total: areRead ? total : undefined }
      : { ...events, state: profile.state, rows: [], total: undefined },
    // Drop stamps that were loaded before the person switched to ghost mode.
    stamps: isGhost ? { ...stamps, value: [] } : stamps,
    hasBirthday: isOwn ? hasOwnBirthday : !isGhost && !!birthday.value,
    playerId: isGhost ? null : player.value,
    reload() {
      for (const part of parts) part.reload();
    },
  };
}

export type PersonProfile = ReturnType<typeof usePersonProfile>;

/** Live presence of the person while the profile is open. */
function usePersonPresence(
  userId: string,
  viewerId: string | null,
  onSilenceChange: (isSilent: boolean) => void,
) {
  const [presence, setPresence] = useState<
    ({ userId: string } & Pick<Profile, 'is_online' | 'last_seen'>) | null
  >(null);
  const onPresenceChange = useEffectEvent((now: Pick<Profile, 'is_online' | 'last_seen'>) => {
    const isSilent = !now.is_online && !now.last_seen;
    setPresence(isSilent ? null : { userId, ...now });
    onSilenceChange(isSilent);
  });
  useEffect(() => {
    if (viewerId) return watchPresence(userId, viewerId, (now) => onPresenceChange(now));
  }, [userId, viewerId]);
  return presence?.userId === userId ? presence : null;
}

/**
 * Notifies the person of the visit when the profile closes, unless the viewer blocked them. Returning from a
 * screen above isn't a new visit.
 */
function useNotifyProfileView(userId: string, isVisit: boolean, isBlocked: boolean) {
  const notifiedUserId = useRef('');
  useEffect(() => {
    if (isBlocked) notifiedUserId.current = userId;
  }, [userId, isBlocked]);
  useEffect(() => {
    if (!isVisit) return;
    return () => {
      if (notifiedUserId.current === userId) return;
      notifiedUserId.current = userId;
      void NotificationService.notifyProfileView(userId);
    };
  }, [userId, isVisit]);
}
