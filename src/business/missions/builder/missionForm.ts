/*
 * Defines the mission form's values and converts them between a stored mission and the inputs.
 * `toMissionForm` fills the form, `findMissionProblem` checks it, and `toMissionRow` builds the
 * row to store. Validation has to come before `toMissionRow`, which turns an unreadable budget
 * into 0 instead of reporting it. The functions are free of state and leave their arguments
 * unchanged.
 */
import { normalizeAmount } from '../../../core/money/amount';
import { excessLengthText } from '../../../core/text/limits';
import { linkProblem } from '../../../core/text/linkProblem';
import { normalizeUrl } from '../../../core/text/normalizeUrl';
import type { AdCampaign } from '../../../data/business/businessManager';
import type { MissionFields } from '../../../data/business/campaignManager';
import type { Targeting } from '../../../data/business/targeting';

/** Form values of a mission; amounts and links as typed. */
export interface MissionForm {
  name: string;
  campaign_type: string;
  headline: string;
  subline: string;
  cta_text: string;
  cta_url: string;
  /**
   * Kept as text so that a half-typed amount stays as the user entered it.
   */
  budget_total: string;
  start_date: string | null;
  end_date: string | null;
  /**
   * Holds the answers by category; the phases are kept apart in `phases` and join the targeting
   * again in `toMissionRow`.
   */
  targeting: Targeting;
  phases: string[];
}

export const EMPTY_MISSION_FORM: MissionForm = {
  name: '',
  campaign_type: 'event_promo',
  headline: '',
  subline: '',
  cta_text: 'Learn More',
  cta_url: '',
  budget_total: '',
  start_date: null,
  end_date: null,
  targeting: {},
  phases: [],
};

/** Maximum length of a mission's texts in the database. */
export const MAX_AD_TEXT_LENGTH = 200;

/** Returns the form values of a mission. New missions link to the business by default. */
export function toMissionForm(mission: AdCampaign | undefined, link: string): MissionForm {
  // The copy gives the new form its own top-level object, so the shared empty form keeps its blank
  // link.
  if (!mission) return { ...EMPTY_MISSION_FORM, cta_url: link };
  // Takes the phases out of the targeting, the reverse of `toMissionRow`. A budget of 0 becomes an
  // empty input below and returns to 0 on saving.
  const { event_phases: phases = [], ...targeting } = (mission.targeting ?? {}) as Targeting;
  return {
    name: mission.name,
    campaign_type: mission.campaign_type || EMPTY_MISSION_FORM.campaign_type,
    headline: mission.headline,
    subline: mission.subline,
    cta_text: mission.cta_text || EMPTY_MISSION_FORM.cta_text,
    cta_url: mission.cta_url ?? '',
    budget_total: mission.budget_total ? String(mission.budget_total) : '',
    start_date: mission.start_date,
    end_date: mission.end_date,
    targeting,
    phases,
  };
}

export interface MissionFormProblem {
  /** Form step that contains the invalid field. */
  step: number;
  /**
   * Names the input to mark. Age problems use 'targeting' as a whole, since the ages are nested
   * inside it.
   */
  field: keyof MissionForm;
  text: string;
}

/**
 * Compares the days as text, which works only if both share a format that sorts by time, with the
 * year first. Equal days pass, as does a missing one.
 */
export const findDateProblem = ({ start_date, end_date }: MissionForm): MissionFormProblem | null =>
  start_date && end_date && end_date < start_date
    ? { step: 1, field: 'end_date', text: 'It ends before it starts.' }
    : null;

/** Returns the first validation problem, or null. */
export function findMissionProblem(form: MissionForm): MissionFormProblem | null {
  const budget = normalizeAmount(form.budget_total);
  if (!form.name.trim()) return { step: 1, field: 'name', text: 'Campaign name is required.' };
  const wrongDays = findDateProblem(form);
  if (wrongDays) return wrongDays;
  // Checks the text as typed, so surrounding spaces count toward the limit although `toMissionRow`
  // trims them later.
  for (const field of ['name', 'headline', 'subline', 'cta_text'] as const) {
    const excess = excessLengthText(form[field], MAX_AD_TEXT_LENGTH);
    if (excess) return { step: field === 'name' ? 1 : 2, field, text: `This is ${excess}.` };
  }
  if (linkProblem(form.cta_url))
    return {
      step: 2,
      field: 'cta_url',
      text: 'This link leads nowhere. Type a web address, or leave it empty.',
    };
  // Negating `>= 0` catches negative amounts and also NaN, for which a plain `< 0` would be false.
  // An empty budget is allowed.
  if (budget && !(Number(budget) >= 0))
    return { step: 2, field: 'budget_total', text: 'Type the War Chest as an amount, such as 500.' };
  // A missing or empty maximum age gives NaN or 0, so both age checks are skipped. A minimum of 40
  // with a maximum of 30 fails the first check; 15 with 17 passes it and fails the second.
  const { age_min, age_max } = form.targeting.demographics ?? {};
  if (Number(age_max) > 0 && Number(age_min) > Number(age_max))
    return { step: 3, field: 'targeting', text: 'Min Age is above Max Age: nobody would see it.' };
  // The backend rejects missions that target minors only.
  if (Number(age_max) > 0 && Number(age_max) < 18)
    return { step: 3, field: 'targeting', text: 'Max Age is 18 or more: adults see what children see.' };
  return null;
}

/** Returns the complete database row; new missions are stored as drafts. */
export function toMissionRow(form: MissionForm, id: string, businessId: string): MissionFields {
  const { phases, targeting, budget_total, cta_url, ...texts } = form;
  // The spread comes first so that the trimmed and converted values below replace the typed ones.
  // An empty button text falls back to 'Learn More', and an empty link is stored as null.
  return {
    ...texts,
    id,
    business_id: businessId,
    name: form.name.trim(),
    headline: form.headline.trim(),
    subline: form.subline.trim(),
    cta_text: form.cta_text.trim() || EMPTY_MISSION_FORM.cta_text,
    cta_url: normalizeUrl(cta_url) || null,
    budget_total: Number(normalizeAmount(budget_total)) || 0,
    targeting: { ...targeting, event_phases: phases },
  };
}
