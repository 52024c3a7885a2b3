import { useEffect, useState } from 'react';
import { APP_WEB_URL } from '../../core/settings/settings';
import { linkProblem } from '../../core/text/linkProblem';
import { normalizeUrl } from '../../core/text/normalizeUrl';
import { type Business, BusinessManager } from '../../data/business/businessManager';
import { CampaignManager, type MissionDayStats } from '../../data/business/campaignManager';
import { OwnPageCache } from '../../data/kit/twoLevelCache';
import { useRead } from '../../data/kit/useRead';
import {
  NotificationManager,
  type NotificationWithActor,
} from '../../data/notifications/notificationManager';
import { useWhenOnline } from '../../device/network/useWhenOnline';
import { useAuth } from '../../shell/session/useAuth';
import { useResumeCount } from '../../ui/useResumeCount';
import type { BusinessHub, HubSheets, HubTab } from './businessHub';

const MAX_NOTIFICATIONS = 10;

interface HubData {
  /** Null: the user has no business yet. */
  business: Business | null;
  week: MissionDayStats[] | undefined;
  notices: NotificationWithActor[] | undefined;
  /** True if the request failed and the data is from the local cache. */
  isOld?: boolean;
}

const hubCacheKey = (userId: string) => `business:${userId}`;

async function readHubData(userId: string): Promise<HubData | undefined> {
  const [business, week, notices] = await Promise.all([
    BusinessManager.read(userId),
    CampaignManager.readWeek(),
    NotificationManager.fetch(userId, MAX_NOTIFICATIONS),
  ]);
  if (business !== undefined) return { business, week, notices };
  const cached = await OwnPageCache.getStale<HubData>(hubCacheKey(userId));
  // Ignore a cached "no business": it may have been created on another device.
  return cached?.business ? { ...cached, isOld: true } : undefined;
}

/** Fetches the owner's dashboard data; holds the selected tab and the open sheet. */
export function useBusinessHub(userId: string, isTwoPane: boolean) {
  // Refetch when the app resumes: missions get taps, and another device may have edited the business.
  const resumeCount = useResumeCount();
  const { state, value, reload, change } = useRead(userId, () => readHubData(userId), String(resumeCount));
  const username = useAuth().profile?.username;
  const [refreshes, setRefreshes] = useState(0);
  const [tab, setTab] = useState<HubTab>('overview');
  useWhenOnline(() => value?.isOld && reload());
  useEffect(() => {
    if (value && !value.isOld) void OwnPageCache.save(hubCacheKey(userId), value);
  }, [value, userId]);
  const [playbookView, showPlaybook] = useState<BusinessHub['playbookView']>('tips');
  const [sheet, setSheet] = useState<{ name: keyof HubSheets; props: object } | null>(null);

  const website = value?.business?.website?.trim();
  const hub: BusinessHub | null = value?.business
    ? {
        userId,
        isTwoPane,
        business: value.business,
        // The website field is free text, such as "none" or "Find us on Facebook".
        ownLink:
          website && !linkProblem(website)
            ? normalizeUrl(website)
            : username && APP_WEB_URL
              ? `${APP_WEB_URL}/profile/${username}`
              : '',
        week: value.week,
        notices: value.notices,
        reload,
        refreshes,
        change: (make) =>
          change((data) => (data.business ? { ...data, business: make(data.business) } : data)),
        show: setTab,
        playbookView,
        showPlaybook,
        open: (name, props) => setSheet({ name, props }),
      }
    : null;
  return {
    state,
    hub,
    /** Loaded successfully, and there is no business yet. */
    isNew: value?.business === null,
    isOld: !!value && (state === 'error' || !!value.isOld),
    reload,
    refresh() {
      reload();
      setRefreshes(refreshes + 1);
    },
    tab,
    sheet,
    closeSheet: () => setSheet(null),
  };
}
