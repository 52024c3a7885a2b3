import type { AdCampaign, Business } from '../../data/business/businessManager';
import type { MissionDayStats } from '../../data/business/campaignManager';
import type { NotificationWithActor } from '../../data/notifications/notificationManager';
import type { LoadComponent } from '../../ui/lazyComponent';

export type HubTab =
  'overview' | 'store' | 'campaigns' | 'audience' | 'analytics' | 'finance' | 'ecosystem' | 'playbook';

/** Props of each sheet, by name. */
export interface HubSheets {
  /**
   * Form for a mission; without `mission` it creates one. `showsDatesOnly` hides all fields except the dates,
   * to run an ended mission again.
   */
  mission: { mission?: AdCampaign; showsDatesOnly?: boolean };
  /** Creates up to three offers, one per event phase. */
  stages: object;
  boost: object;
  /** Surveys of the community. */
  survey: object;
}

/** Data and actions of the dashboard, passed to every tab and sheet. */
export interface BusinessHub {
  userId: string;
  business: Business;
  /** Default link of an offer's button: the business website, else its page in the app. */
  ownLink: string;
  /** The last seven days, today last; undefined if the request failed. */
  week: MissionDayStats[] | undefined;
  notices: NotificationWithActor[] | undefined;
  /** Wide layout: the week's stats and quick actions are shown beside every tab. */
  isTwoPane: boolean;
  /** Refetches all data; the current data stays visible meanwhile. */
  reload: () => void;
  /** Number of pulls to refresh, for panels that fetch their own data. */
  refreshes: number;
  /**
   * Changes the displayed business after a write. Returns false if a running refetch makes it ignore the
   * change.
   */
  change: (update: (business: Business) => Business) => boolean;
  show: (tab: HubTab) => void;
  /** Selected view of the playbook tab; kept when the tab changes. */
  playbookView: 'tips' | 'benefits';
  showPlaybook: (view: 'tips' | 'benefits') => void;
  open: <S extends keyof HubSheets>(sheet: S, props: HubSheets[S]) => void;
}

export type HubTabProps = { hub: BusinessHub };
export type HubSheetProps<S extends keyof HubSheets> = HubSheets[S] & {
  hub: BusinessHub;
  onClose: () => void;
};

export type HubTabLoader = LoadComponent<HubTabProps>;
export type HubSheetLoader<S extends keyof HubSheets> = LoadComponent<HubSheetProps<S>>;
