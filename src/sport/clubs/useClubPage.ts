import { useEffect, useEffectEvent } from 'react';
import { useMinute } from '../../core/hooks/useMinute';
import { dayOfNight, localDay } from '../../core/time/time';
import { showToast } from '../../core/toast';
import { watchEventBroadcasts } from '../../data/events/eventBroadcasts';
import { lastDayOf } from '../../data/events/eventHours';
import { AwardManager } from '../../data/events/night/awardManager';
import { invalidate } from '../../data/kit/invalidate';
import { useRead } from '../../data/kit/useRead';
import { ClubManager } from '../../data/sport/clubManager';
import { MembershipManager } from '../../data/sport/membershipManager';
import { useAuth } from '../../shell/session/useAuth';
import { showConfirm } from '../../ui/overlay/prompts';
import { useResumeCount } from '../../ui/useResumeCount';
import { clubErrorText } from './clubErrorText';

async function readClubPage(clubId: string) {
  const [club, roster, awards, history] = await Promise.all([
    ClubManager.getById(clubId),
    MembershipManager.getRoster(clubId),
    AwardManager.listForClub(clubId),
    ClubManager.getEventHistory(clubId),
  ]);
  return club === undefined ? undefined : { club, roster, awards, history };
}

type ClubPage = NonNullable<Awaited<ReturnType<typeof readClubPage>>>;
export type Club = NonNullable<ClubPage['club']>;
export type ClubMember = NonNullable<ClubPage['roster']>[number];
export type ClubAward = NonNullable<ClubPage['awards']>[number];
export type ClubResult = NonNullable<ClubPage['history']>[number];

/** Returns whether the event is running: today, on any day of a tournament, or past midnight. */
const isEventRunning = (event: ClubResult['events'], now: Date) =>
  (event.event_date ?? '') <= localDay(now) && (lastDayOf(event) ?? '') >= dayOfNight(now);

/** Loads a club and returns the viewer's actions. */
export function useClubPage(clubId: string) {
  const userId = useAuth().user?.id ?? null;
  // Reload on resume: invited players may have responded.
  const resumeCount = String(useResumeCount());
  const { state, value, reload } = useRead(`${clubId}:${userId}`, () => readClubPage(clubId), resumeCount);
  const ownMembership = value?.roster?.find(({ user_id }) => user_id === userId);

  // Results can change while the page is open.
  const now = useMinute();
  const runningEvents =
    value?.history?.flatMap(({ events }) => (isEventRunning(events, now) ? events : [])) ?? [];
  const today = [...new Set(runningEvents.map(({ id }) => id))].join(' ');
  const read = useEffectEvent(reload);
  useEffect(() => {
    const ids = today.split(' ').filter(Boolean);
    const unsubscribers = ids.map((id) => watchEventBroadcasts(id, { kind: 'match', read: () => read() }));
    return () => {
      for (const end of unsubscribers) end();
    };
  }, [today]);

  const end = async (member: ClubMember, fallback: string) => {
    try {
      await MembershipManager.remove(member.id);
    } catch (error) {
      showToast(clubErrorText(error, fallback), 'error');
      // The request may have succeeded although its response was lost.
      invalidate('club', { userId: member.user_id });
    }
    reload();
  };

  return {
    state,
    reload,
    ...value,
    isOwner: !!userId && value?.club?.owner_id === userId,
    /** Membership of the viewer. */
    own: ownMembership,

    async removeMember(member: ClubMember) {
      const isConfirmed = await showConfirm({
        title: 'Remove member',
        message: `Remove ${member.profiles?.username ?? 'this member'} from the club?`,
        action: 'Remove',
        danger: true,
      });
      if (isConfirmed) await end(member, 'They may still be in the club. Check your connection.');
    },

    async leave() {
      if (!ownMembership) return;
      const isConfirmed = await showConfirm({
        title: `Leave ${value?.club?.name}?`,
        message: 'Only an invitation brings you back.',
        action: 'Leave club',
        danger: true,
      });
      if (isConfirmed) await end(ownMembership, 'You may still be in the club. Check your connection.');
    },
  };
}
