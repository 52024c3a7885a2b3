import type { AdCampaign } from '../../data/business/businessManager';
import type { BusinessHub } from '../hub/businessHub';

/** Adds stored missions to the displayed list: new ones first, existing ones in place. */
export function showStoredMissions(hub: BusinessHub, storedMissions: AdCampaign[]) {
  const isShown = hub.change((business) => {
    const knownIds = new Set(business.campaigns.map(({ id }) => id));
    return {
      ...business,
      campaigns: [
        ...storedMissions.filter(({ id }) => !knownIds.has(id)),
        ...business.campaigns.map((row) => storedMissions.find(({ id }) => id === row.id) ?? row),
      ],
    };
  });
  if (!isShown) hub.reload();
}
