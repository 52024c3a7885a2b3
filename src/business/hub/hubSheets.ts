/*
 * Maps sheet names to loaders; each `import()` runs only when its function is called, and names
 * may be absent.
 */
import type { HubSheetLoader, HubSheets } from './businessHub';

export const HUB_SHEETS: { [S in keyof HubSheets]?: HubSheetLoader<S> } = {
  mission: () => import('../missions/builder/CampaignBuilderModal'),
  stages: () => import('../missions/stages/StagePlaybookModal'),
  boost: () => import('../missions/boost/GiftBoostModal'),
  survey: () => import('../survey/SurveyBuilderModal'),
};
