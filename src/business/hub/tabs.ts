import type { HubTab, LoadTab } from './hub';

interface TabRow {
  key: HubTab;
  label: string;
  icon: string;
  load: LoadTab;
  /** It scrolls by itself, and reaches the hub's foot. */
  isWhole?: boolean;
}

/** The pages of the hub in their order: one line each, loaded when it is first shown. */
export const HUB_TABS: readonly TabRow[] = [
  { key: 'overview', label: 'Intel', icon: 'grid', load: () => import('../intel/IntelTab') },
  {
    key: 'store',
    label: 'Storefront',
    icon: 'layout',
    load: () => import('../store/BusinessStoreBuilder'),
    isWhole: true,
  },
  {
    key: 'campaigns',
    label: 'Missions & Promos',
    icon: 'target',
    load: () => import('../missions/MissionsTab'),
  },
];
