import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { DAY } from '../../core/time/time';
import { keyOf } from '../kit/cacheKeys';
import { outdated } from '../kit/outdated';
import { QueryCache } from '../kit/queryCache';
import { readAll } from '../kit/readAll';
import type { Row } from '../records';

const MAX_ROWS = 20_000;

export const CampaignManager = {
  async fetchForBusiness(businessId: string | null | undefined): Promise<Row<'ad_campaigns'>[]> {
    if (!businessId) return [];
    const key = keyOf('campaigns', businessId);
    const stale = QueryCache.getStale<Row<'ad_campaigns'>[]>(key);
    const rows = await callRead('CampaignManager.fetchForBusiness', () =>
      backendClient
        .from('ad_campaigns')
        .select('*')
        .eq('business_id', businessId)
        .order('created_at', { ascending: false }),
    );
    if (!rows) return stale ?? [];
    QueryCache.set(key, rows, 60_000);
    return rows;
  },

  async updateStatus(campaignId: string, status: string): Promise<boolean> {
    const stored = await callWrite('CampaignManager.updateStatus', () =>
      backendClient.from('ad_campaigns').update({ status }).eq('id', campaignId).select('id'),
    );
    if (stored) outdated('campaign');
    return stored;
  },

  /** Showings and taps of the last 7 days; totals stand in the campaigns themselves. */
  async getPerformance(businessId: string, now = new Date()) {
    const since = new Date(now.getTime() - 7 * DAY).toISOString();
    const rows = await readAll('CampaignManager.getPerformance', MAX_ROWS, (from, to) =>
      backendClient
        .from('campaign_analytics')
        .select('event_type, created_at')
        .eq('business_id', businessId)
        .gte('created_at', since)
        .order('created_at')
        .order('id')
        .range(from, to),
    );
    return rows ?? [];
  },
};
