import { useEffect, useState } from 'react';
import { APP_WEB_URL } from '../../core/settings/settings';
import { linkFault } from '../../core/text/linkFault';
import { webAddress } from '../../core/text/webAddress';
import { type Business, BusinessManager } from '../../data/business/businessManager';
import { CampaignManager, type MissionDay } from '../../data/business/campaignManager';
import { OwnPageCache } from '../../data/kit/twoLevelCache';
import { useRead } from '../../data/kit/useRead';
import { type Notice, NotificationManager } from '../../data/notifications/notificationManager';
import { useBackOnline } from '../../device/network/useBackOnline';
import { useAuth } from '../../shell/session/useAuth';
import { useReturns } from '../../ui/useReturns';
import type { Hub, HubSheets, HubTab } from './hub';

const NOTICES = 10;

interface Held {
  /** Null: they have none yet. */
  business: Business | null;
  week: MissionDay[] | undefined;
  notices: Notice[] | undefined;
  /** As this device saw it before: it could not be read now. */
  isOld?: boolean;
}

const keptAs = (userId: string) => `business:${userId}`;

async function readHub(userId: string): Promise<Held | undefined> {
  const [business, week, notices] = await Promise.all([
    BusinessManager.read(userId),
    CampaignManager.readWeek(),
    NotificationManager.fetch(userId, NOTICES),
  ]);
  if (business !== undefined) return { business, week, notices };
  const kept = await OwnPageCache.getStale<Held>(keptAs(userId));
  // Who had no business then may have opened one on another device.
  return kept?.business ? { ...kept, isOld: true } : undefined;
}

/** What the signed-in owner's hub holds, which of its pages shows, and the sheet that is open. */
export function useHub(userId: string, isBeside: boolean) {
  // People went on tapping, and another device on writing, while the app lay in a pocket.
  const returns = useReturns();
  const { state, value, reload, change } = useRead(userId, () => readHub(userId), String(returns));
  const username = useAuth().profile?.username;
  const [refreshes, setRefreshes] = useState(0);
  const [tab, setTab] = useState<HubTab>('overview');
  useBackOnline(() => value?.isOld && reload());
  useEffect(() => {
    if (value && !value.isOld) void OwnPageCache.save(keptAs(userId), value);
  }, [value, userId]);
  const [playbookView, showPlaybook] = useState<Hub['playbookView']>('tips');
  const [sheet, setSheet] = useState<{ name: keyof HubSheets; given: object } | null>(null);

  const website = value?.business?.website?.trim();
  const hub: Hub | null = value?.business
    ? {
        userId,
        isBeside,
        business: value.business,
        // The website may hold any text, such as "none" or "Find us on Facebook".
        ownLink:
          website && !linkFault(website)
            ? webAddress(website)
            : username && APP_WEB_URL
              ? `${APP_WEB_URL}/profile/${username}`
              : '',
        week: value.week,
        notices: value.notices,
        reload,
        refreshes,
        change: (make) =>
          change((held) => (held.business ? { ...held, business: make(held.business) } : held)),
        show: setTab,
        playbookView,
        showPlaybook,
        open: (name, given) => setSheet({ name, given }),
      }
    : null;
  return {
    state,
    hub,
    /** Read, and there is no business yet. */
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
