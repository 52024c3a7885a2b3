/*
 * Defines the stages of the playbook with their default texts, and converts between these
 * defaults, the editable forms and the missions to save. `initialStageForms` fills a form for each
 * stage, and `toStageMissions` turns the usable ones into missions without dates or budget, each
 * targeting just its own event phase. Both go through `PLAYBOOK_STAGES`, so its order is also the
 * order of the missions.
 */
import { normalizeUrl } from '../../../core/text/normalizeUrl';
import type { BusinessProfile } from '../../../data/business/businessManager';
import type { MissionFields } from '../../../data/business/campaignManager';
import { PHASE_META } from '../../../data/business/eventPhase';

/**
 * `as const` keeps the keys as literal types, from which `StageForms` derives its keys. A stage
 * added here therefore needs a `PHASE_META` entry under the same key.
 */
export const PLAYBOOK_STAGES = [
  {
    key: 'pre_event',
    blurb: 'Reach people planning their night — tickets, outfits, pre-drinks, rides.',
    headline: 'Get ready for the night',
    cta_text: 'Plan ahead',
    campaign_type: 'yolv_promo',
  },
  {
    key: 'during_event',
    blurb: "They're out right now — food, drinks, merch, your stall, upgrades.",
    headline: "We're here at the Yolv",
    cta_text: 'Find us',
    campaign_type: 'awareness',
  },
  {
    key: 'post_event',
    blurb: 'The night winds down — after-party, late-night food, rides home, next time.',
    headline: 'Keep the night going',
    cta_text: 'See more',
    campaign_type: 'engagement',
  },
] as const;

export type PlaybookStage = (typeof PLAYBOOK_STAGES)[number];

export interface StageForm {
  /**
   * Becomes the id of the mission, so it has to survive retries.
   */
  id: string;
  enabled: boolean;
  /**
   * If blank, the stage yields no mission even while enabled.
   */
  headline: string;
  cta_text: string;
  /**
   * Kept as typed. It is normalized on conversion, and an empty result is stored as null.
   */
  cta_url: string;
}
export type StageForms = Record<PlaybookStage['key'], StageForm>;

/**
 * Calls `newId` once per stage. All stages start enabled and with the same link. The cast is
 * needed because `Object.fromEntries` loses the exact keys.
 */
export const initialStageForms = (newId: () => string, link: string) =>
  Object.fromEntries(
    PLAYBOOK_STAGES.map(({ key, headline, cta_text }) => [
      key,
      { id: newId(), enabled: true, headline, cta_text, cta_url: link },
    ]),
  ) as StageForms;

/** Returns the enabled offers that have a headline, as missions that are active at once. */
export const toStageMissions = (forms: StageForms, business: BusinessProfile): MissionFields[] =>
  PLAYBOOK_STAGES.filter(({ key }) => forms[key].enabled && forms[key].headline.trim()).map(
    ({ key, campaign_type }) => ({
      id: forms[key].id,
      business_id: business.id,
      name: `${PHASE_META[key].label} offer`,
      campaign_type,
      headline: forms[key].headline.trim(),
      // Not the stage's `blurb`, which addresses the business owner. Event pages add the business name.
      subline: business.tagline.slice(0, 200),
      cta_text: forms[key].cta_text.trim() || 'Learn More',
      cta_url: normalizeUrl(forms[key].cta_url) || null,
      budget_total: 0,
      start_date: null,
      end_date: null,
      status: 'active',
      targeting: { event_phases: [key] },
    }),
  );
