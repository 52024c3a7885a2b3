import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useNow } from '../../core/hooks/useMinute';
import { samePerson } from '../../core/store/personal';
import { readHostedEvents } from '../../data/events/ownEvents';
import { readStamps } from '../../data/events/stamps';
import { usePages } from '../../data/kit/usePages';
import { useRead } from '../../data/kit/useRead';
import { NotificationService } from '../../data/notifications/notificationService';
import { isBirthdayToday } from '../../data/people/birthdays';
import { isOnline } from '../../data/people/isOnline';
import { UserManager } from '../../data/people/userManager';
import { watchPresence } from '../../data/people/watchPresence';
import type { Event, Profile } from '../../data/records';
import { TalentEngine } from '../../data/sport/talentEngine';
import { eventStore, useFollows, useStanding } from '../../eventkit/eventStore';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { useIdentity } from '../../shell/identity/useIdentity';
import { useAuth } from '../../shell/session/useAuth';
import { useBlockNews } from './useBlockNews';

/** Everything the sheet of one person shows. Each part is read by itself, and what the caller knew stands at once. */
export function usePerson(userId: string, known?: Partial<Profile>) {
  const { user, profile: own } = useAuth();
  const { applyProfilePrivacy } = useIdentity();
  const viewerId = user?.id ?? null;
  const isOwn = viewerId === userId;
  const subject = `${userId}:${viewerId}`;

  const profile = useRead(subject, () => UserManager.getProfile(userId));
  const ties = useRead(subject, async () => {
    const askedAt = Date.now();
    const isSame = samePerson();
    const read = await UserManager.getTies(userId);
    if (read && isSame()) eventStore.learnFollow(userId, read.follows, askedAt);
    return read;
  });
  const events = usePages<Event>(
    `posted ${subject}`,
    async ({ from, size }) => {
      const askedAt = Date.now();
      const page = await readHostedEvents(userId, from, from + size - 1);
      if (page) eventStore.learn(page.rows, askedAt);
      return page;
    },
    { size: 30, shows: useStanding() },
  );
  useLiveEvents({ onMissed: events.reload });
  // Where people have been is told to members alone.
  const stamps = useRead(subject, async () => (viewerId ? readStamps(userId) : []));
  const birthday = useRead(subject, async () => !!viewerId && !isOwn && UserManager.hasBirthday(userId));
  const player = useRead(subject, () => TalentEngine.findPlayerOf(userId));
  useBlockNews((changed) => {
    if (changed === userId) ties.reload();
  });
  useVisitNotice(userId, !!viewerId && !isOwn, !!ties.value?.is_blocked);

  const follows = useFollows(userId);
  const read = profile.value && (isOwn ? profile.value : applyProfilePrivacy(profile.value, userId));
  const isGhost = !!read && '_isGhost' in read;
  // Who says nothing of their coming and going any more may be hiding; who was hiding may be back.
  const presence = usePresence(userId, isOwn ? null : viewerId, (isSilent) => {
    if (isSilent || !read || isGhost) profile.reload();
  });
  const shown = read === undefined ? known : read;
  const seen = presence ?? shown;
  // Only the profile says whether the events are to be seen.
  const isOpen = isOwn || !!read;
  const isHidden = isGhost || (!isOwn && read?.share_events === false);
  const counted = ties.value;

  const parts = [profile, ties, events, stamps];
  const { rows, total } = isHidden ? { rows: [], total: 0 } : events;
  const isHere = useNow((now) => isOnline(seen, now));
  const hasOwnBirthday = useNow((now) => isBirthdayToday(own?.birth_date, now));
  const areRead = isHidden || events.state === 'ready' || events.rows.length > 0;

  return {
    viewerId,
    isOwn,
    isGhost,
    /** Null when there is nobody to show; what the caller knew until more is read. */
    person: shown as Partial<NonNullable<typeof read>> | null | undefined,
    /** Whom a message goes to. An alias leads to nobody, but whoever came by a job or gig knows the name behind it. */
    partner:
      read === undefined || (read && !isGhost)
        ? shown
        : known?.username && known.username !== read?.username
          ? known
          : null,
    /** All of the profile is here. */
    isRead: !!read,
    state: profile.state,
    follows,
    /** Until then "Follow" might be said of somebody who is followed already. */
    isTieKnown: follows || !!counted,
    isMutual: follows && !!counted?.follows_back,
    isBlocked: !!counted?.is_blocked,
    areTiesComing: ties.state === 'loading',
    // A follow that was tapped since counts too.
    followers: counted && Math.max(0, (counted.followers ?? 0) + Number(follows) - Number(counted.follows)),
    following: counted && (counted.following ?? 0),
    isOnline: read?.show_online !== false && isHere,
    lastSeen: seen?.last_seen ?? null,
    /** `total`: undefined until they are counted. */
    events: isOpen
      ? { ...events, rows, total: areRead ? total : undefined }
      : { ...events, state: profile.state, rows: [], total: undefined },
    // Some may have been read before they hid.
    stamps: isGhost ? { ...stamps, value: [] } : stamps,
    hasBirthday: isOwn ? hasOwnBirthday : !isGhost && !!birthday.value,
    playerId: isGhost ? null : player.value,
    reload() {
      for (const part of parts) part.reload();
    },
  };
}

export type Person = ReturnType<typeof usePerson>;

/** What is heard of their coming and going while the sheet stands open. */
function usePresence(userId: string, viewerId: string | null, onNews: (isSilent: boolean) => void) {
  const [heard, setHeard] = useState<({ userId: string } & Pick<Profile, 'is_online' | 'last_seen'>) | null>(
    null,
  );
  const onHeard = useEffectEvent((now: Pick<Profile, 'is_online' | 'last_seen'>) => {
    const isSilent = !now.is_online && !now.last_seen;
    setHeard(isSilent ? null : { userId, ...now });
    onNews(isSilent);
  });
  useEffect(() => {
    if (viewerId) return watchPresence(userId, viewerId, (now) => onHeard(now));
  }, [userId, viewerId]);
  return heard?.userId === userId ? heard : null;
}

/** They hear of the visit once it is over, unless it was to block them; coming back from a page above is none. */
function useVisitNotice(userId: string, isVisit: boolean, isBlocked: boolean) {
  const told = useRef('');
  useEffect(() => {
    if (isBlocked) told.current = userId;
  }, [userId, isBlocked]);
  useEffect(() => {
    if (!isVisit) return;
    return () => {
      if (told.current === userId) return;
      told.current = userId;
      void NotificationService.notifyProfileView(userId);
    };
  }, [userId, isVisit]);
}
