import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore, callWrite, showRefusedWords } from '../../core/backend/requests';
import { mergeChanges } from '../../core/mergeChanges';
import type { Insert, RpcResult } from '../records';
import type { EventPhase } from './eventPhase';

/**
 * Editable fields of a mission. Omit `status` to keep the stored one: another device may have paused the
 * mission.
 */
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
/** Views and taps of a business's missions on one day. */
export type MissionDayStats = RpcResult<'mission_week'>[number];
export type EventMission = RpcResult<'event_missions'>[number];

/** Missions are a business's offers, shown on event pages. */
export const CampaignManager = {
  /**
   * Upserts complete rows by their client-generated IDs, so retries are safe. Returns the stored rows or
   * null.
   */
  async save(missions: MissionFields[]) {
    const { data = null } = await callStore('CampaignManager.save', () =>
      backendClient.from('ad_campaigns').upsert(missions, { onConflict: 'id' }).select(),
    ).then(showRefusedWords);
    return data;
  },

  /**
   * Stores only the changed columns, so that edits from another device aren't overwritten. `targeting` is
   * merged by key; `start` holds the values with which the form was opened.
   */
  async change(missionId: string, changes: Partial<MissionFields>, start: Partial<MissionFields> = {}) {
    const { data = null } = await callStore('CampaignManager.change', async () => {
      const missions = () => backendClient.from('ad_campaigns');
      const merged = { ...changes };
      if (changes.targeting) {
        const response = await missions().select('targeting').eq('id', missionId).single();
        if (response.error) return response;
        merged.targeting = mergeChanges(response.data.targeting, start.targeting, changes.targeting);
      }
      return missions().update(merged).eq('id', missionId).select();
    }).then(showRefusedWords);
    return data;
  },

  updateStatus: (campaignId: string, status: MissionStatus) =>
    callWrite('CampaignManager.updateStatus', () =>
      backendClient.from('ad_campaigns').update({ status }).eq('id', campaignId).select('id'),
    ),

  /** Returns the views and taps of the last seven days, ending with today. */
  readWeek: () => callRead('CampaignManager.readWeek', () => backendClient.rpc('mission_week')),

  /** Returns the missions that match the viewer in this phase of an event. */
  readForPhase: (phase: EventPhase['phase']) =>
    callRead('CampaignManager.readForPhase', () => backendClient.rpc('event_missions', { p_phase: phase })),

  /** Records views or taps of missions. */
  note: (action: 'impression' | 'click', ids: string[]) =>
    callWrite(
      'CampaignManager.note',
      () => backendClient.rpc('note_missions', { p_event_type: action, p_campaign_ids: ids }),
      { attempts: 1 },
    ),
};
