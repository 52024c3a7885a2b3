import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore, callWrite, writeWithRetry } from '../../core/backend/requests';
import { mergeChanges } from '../../core/mergeChanges';
import type { Insert, RpcResult } from '../records';
import type { EventPhase } from './eventPhase';

/** A mission as its owner writes it. Without a status it keeps its own: another device may have paused it meanwhile. */
export type MissionFields = Required<
  Pick<
    Insert<'ad_campaigns'>,
    | 'id'
    | 'business_id'
    | 'name'
    | 'campaign_type'
    | 'headline'
    | 'subline'
    | 'cta_text'
    | 'cta_url'
    | 'budget_total'
    | 'start_date'
    | 'end_date'
    | 'targeting'
  >
> &
  Pick<Insert<'ad_campaigns'>, 'status'>;

export type MissionStatus = 'draft' | 'active' | 'paused' | 'ended';
/** How often the missions of a business were seen and tapped on one day. */
export type MissionDayStats = RpcResult<'mission_week'>[number];
/** As an event page shows it. */
export type EventMission = RpcResult<'event_missions'>[number];

/** Missions: what a business offers on the pages of events. */
export const CampaignManager = {
  /** Whole rows whose ids were made here: sent again they stay what they are. Answers them as they are stored, or null. */
  save: (missions: MissionFields[]) =>
    callStore('CampaignManager.save', [
      () => backendClient.from('ad_campaigns').upsert(missions, { onConflict: 'id' }).select(),
    ]),

  /**
   * Stores the changed columns only: another device may have corrected a price meanwhile. `targeting` holds the audience
   * and the phases in one column, so it is merged key by key; `start` is the value that the form began with.
   */
  change: (missionId: string, changes: Partial<MissionFields>, start: Partial<MissionFields> = {}) =>
    callStore('CampaignManager.change', [
      async () => {
        const missions = () => backendClient.from('ad_campaigns');
        const merged = { ...changes };
        if (changes.targeting) {
          const stored = await missions().select('targeting').eq('id', missionId).single();
          if (stored.error) return stored;
          merged.targeting = mergeChanges(stored.data.targeting, start.targeting, changes.targeting);
        }
        return missions().update(merged).eq('id', missionId).select();
      },
    ]),

  updateStatus: (campaignId: string, status: MissionStatus) =>
    writeWithRetry('CampaignManager.updateStatus', () =>
      backendClient.from('ad_campaigns').update({ status }).eq('id', campaignId).select('id'),
    ),

  /** How often they were seen and tapped in seven days, today last. */
  readWeek: () => callRead('CampaignManager.readWeek', () => backendClient.rpc('mission_week')),

  /** What is offered in this part of a night to whoever looks. */
  atEvent: (phase: EventPhase['phase']) =>
    callRead('CampaignManager.atEvent', () => backendClient.rpc('event_missions', { p_phase: phase })),

  /** They came into view, or one was tapped. */
  note: (action: 'impression' | 'click', ids: string[]) =>
    callWrite('CampaignManager.note', () =>
      backendClient.rpc('note_missions', { p_event_type: action, p_campaign_ids: ids }),
    ),
};
