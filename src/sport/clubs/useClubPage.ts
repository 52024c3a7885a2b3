import { useEffect, useEffectEvent } from 'react';
import { useMinute } from '../../core/hooks/useMinute';
import { tell } from '../../core/tell';
import { localDay, nightOf } from '../../core/time/time';
import { lastDay } from '../../data/events/eventHours';
import { watchEventNews } from '../../data/events/eventNews';
import { AwardManager } from '../../data/events/night/awardManager';
import { outdated } from '../../data/kit/outdated';
import { useRead } from '../../data/kit/useRead';
import { ClubManager } from '../../data/sport/clubManager';
import { MembershipManager } from '../../data/sport/membershipManager';
import { useAuth } from '../../shell/session/useAuth';
import { confirm } from '../../ui/overlay/ask';
import { useReturns } from '../../ui/useReturns';
import { whyNot } from './whyNot';

async function readPage(clubId: string) {
  const [club, roster, awards, history] = await Promise.all([
    ClubManager.getById(clubId),
    MembershipManager.getRoster(clubId),
    AwardManager.listForClub(clubId),
    ClubManager.getEventHistory(clubId),
  ]);
  return club === undefined ? undefined : { club, roster, awards, history };
}

type Page = NonNullable<Awaited<ReturnType<typeof readPage>>>;
export type Club = NonNullable<Page['club']>;
export type Member = NonNullable<Page['roster']>[number];
export type ClubAward = NonNullable<Page['awards']>[number];
export type ClubResult = NonNullable<Page['history']>[number];

/** Today, on any day of a tournament, or in a night that goes past midnight. */
const isOn = (event: ClubResult['events'], now: Date) =>
  (event.event_date ?? '') <= localDay(now) && (lastDay(event) ?? '') >= nightOf(now);

/** One club, and what the viewer may do in it. */
export function useClubPage(clubId: string) {
  const userId = useAuth().user?.id ?? null;
  // Whoever was asked in may have answered meanwhile.
  const returns = String(useReturns());
  const { state, value, reload } = useRead(`${clubId}:${userId}`, () => readPage(clubId), returns);
  const own = value?.roster?.find(({ user_id }) => user_id === userId);

  // A result may change, or be corrected, while the page stands open.
  const now = useMinute();
  const played = value?.history?.flatMap(({ events }) => (isOn(events, now) ? events : [])) ?? [];
  const today = [...new Set(played.map(({ id }) => id))].join(' ');
  const read = useEffectEvent(reload);
  useEffect(() => {
    const ids = today.split(' ').filter(Boolean);
    const ends = ids.map((id) => watchEventNews(id, { kind: 'match', read: () => read() }));
    return () => {
      for (const end of ends) end();
    };
  }, [today]);

  const end = async (member: Member, otherwise: string) => {
    try {
      await MembershipManager.remove(member.id);
    } catch (error) {
      tell(whyNot(error, otherwise), 'error');
      // It may have arrived, and only its answer not.
      outdated('club', { userId: member.user_id });
    }
    reload();
  };

  return {
    state,
    reload,
    ...value,
    isOwner: !!userId && value?.club?.owner_id === userId,
    /** The viewer's own membership. */
    own,

    async removeMember(member: Member) {
      const isSure = await confirm({
        title: 'Remove member',
        message: `Remove ${member.profiles?.username ?? 'this member'} from the club?`,
        action: 'Remove',
        danger: true,
      });
      if (isSure) await end(member, 'They may still be in the club. Check your connection.');
    },

    async leave() {
      if (!own) return;
      const isSure = await confirm({
        title: `Leave ${value?.club?.name}?`,
        message: 'Only an invitation brings you back.',
        action: 'Leave club',
        danger: true,
      });
      if (isSure) await end(own, 'You may still be in the club. Check your connection.');
    },
  };
}
