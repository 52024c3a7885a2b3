import type { AdCampaign, Business } from '../../data/business/businessManager';
import type { MissionDayStats } from '../../data/business/campaignManager';
import type { NotificationWithActor } from '../../data/notifications/notificationManager';
import type { LoadComponent } from '../../ui/lazyComponent';

export type HubTab =
  'overview' | 'store' | 'campaigns' | 'audience' | 'analytics' | 'finance' | 'ecosystem' | 'playbook';

/** What each sheet of the hub is opened with. */
export interface HubSheets {
  /** Without a mission it begins a new one; `isDated` begins at its days. */
  mission: { mission?: AdCampaign; isDated?: boolean };
  /** One offer for each part of a night. */
  stages: object;
  boost: object;
  /** A question to the community. */
  survey: object;
}

/** What was read for the hub, and its ways. Each tab and each sheet is given it. */
export interface BusinessHub {
  userId: string;
  business: Business;
  /** Where a tap on an offer leads unless the owner says otherwise: their own site, or their page in the app. */
  ownLink: string;
  /** Seven days, today last. Undefined: could not be read. */
  week: MissionDayStats[] | undefined;
  notices: NotificationWithActor[] | undefined;
  /** The week and the quick moves stand beside every tab. */
  isTwoPane: boolean;
  /** Reads all of it anew; what is shown stays meanwhile. */
  reload: () => void;
  /** Counts pulls to refresh, for panels that read their own data. */
  refreshes: number;
  /** Changes what is shown of the business by what was stored since; false while it is being read. */
  change: (make: (business: Business) => Business) => boolean;
  show: (tab: HubTab) => void;
  /** Which side of the playbook shows, also after a look at another tab. */
  playbookView: 'tips' | 'benefits';
  showPlaybook: (view: 'tips' | 'benefits') => void;
  open: <S extends keyof HubSheets>(sheet: S, given: HubSheets[S]) => void;
}

export type HubTabProps = { hub: BusinessHub };
export type HubSheetProps<S extends keyof HubSheets> = HubSheets[S] & {
  hub: BusinessHub;
  onClose: () => void;
};

export type LoadHubTab = LoadComponent<HubTabProps>;
export type LoadHubSheet<S extends keyof HubSheets> = LoadComponent<HubSheetProps<S>>;
