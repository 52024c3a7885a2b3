import type { AdCampaign } from '../../data/business/businessManager';
import type { BusinessHub } from '../hub/businessHub';

/** Shows missions as they were just stored: new ones on top, the others where they stood. */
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
