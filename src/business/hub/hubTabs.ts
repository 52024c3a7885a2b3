/*
 * Defines the dashboard's tabs in one ordered list, which supplies the chips, the component to
 * load and the scrolling mode. The first entry is also the dashboard's fallback.
 */
import type { HubTab, HubTabLoader } from './businessHub';

interface HubTabConfig {
  key: HubTab;
  label: string;
  icon: string;
  /**
   * A function rather than a promise, so the module isn't requested until the tab is shown.
   */
  load: HubTabLoader;
  /** The tab scrolls its own content and fills the dashboard's height. */
  fillsHeight?: boolean;
}

/** Dashboard tabs in display order; each is loaded when first shown. */
export const HUB_TABS: readonly HubTabConfig[] = [
  { key: 'overview', label: 'Intel', icon: 'grid', load: () => import('../overview/OverviewTab') },
  {
    key: 'store',
    label: 'Storefront',
    icon: 'layout',
    // Goes with `fillsHeight`: the dashboard puts no `ScrollView` or pull-to-refresh around this
    // tab.
    load: () => import('../store/BusinessStoreBuilder'),
    fillsHeight: true,
  },
  {
    key: 'campaigns',
    label: 'Missions & Promos',
    icon: 'target',
    load: () => import('../missions/MissionsTab'),
  },
  { key: 'audience', label: 'The Crowd', icon: 'users', load: () => import('../audience/AudienceTab') },
  { key: 'analytics', label: 'Reads', icon: 'bar-chart-2', load: () => import('../analytics/AnalyticsTab') },
  { key: 'finance', label: 'Stacks', icon: 'dollar-sign', load: () => import('../finance/FinanceTab') },
  { key: 'ecosystem', label: 'Network', icon: 'globe', load: () => import('../network/NetworkTab') },
  { key: 'playbook', label: 'Playbook', icon: 'book-open', load: () => import('../playbook/PlaybookTab') },
];
