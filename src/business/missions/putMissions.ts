import type { AdCampaign } from '../../data/business/businessManager';
import type { Hub } from '../hub/hub';

/** Shows missions as they were just stored: new ones on top, the others where they stood. */
export function putMissions(hub: Hub, stored: AdCampaign[]) {
  const isShown = hub.change((business) => {
    const known = new Set(business.campaigns.map(({ id }) => id));
    return {
      ...business,
      campaigns: [
        ...stored.filter(({ id }) => !known.has(id)),
        ...business.campaigns.map((row) => stored.find(({ id }) => id === row.id) ?? row),
      ],
    };
  });
  if (!isShown) hub.reload();
}
