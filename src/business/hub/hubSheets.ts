import type { HubSheets, LoadHubSheet } from './businessHub';

export const HUB_SHEETS: { [S in keyof HubSheets]?: LoadHubSheet<S> } = {
  mission: () => import('../missions/builder/CampaignBuilderModal'),
  stages: () => import('../missions/stages/StagePlaybookModal'),
  boost: () => import('../missions/boost/GiftBoostModal'),
  survey: () => import('../survey/SurveyBuilderModal'),
};
