/*
 * Holds the ready-made missions that the template picker offers. A template has two parts: what
 * its card shows, and what `applyTemplate` in `useMissionForm` copies into the form. A chosen
 * template is just a starting point; its values pass through the same validation as typed ones
 * when the mission is saved.
 */
import type { Targeting } from '../../../data/business/targeting';
import type { MissionForm } from './missionForm';

/**
 * The card is drawn from `icon`, `color`, `label`, `desc` and `phases`, while `form`, `targeting`
 * and `phases` fill the mission.
 */
export interface CampaignTemplate {
  /**
   * Serves as the React key in the picker, so it must be unique.
   */
  id: string;
  /**
   * The card's title. The mission's own name comes from `form.name` and may differ, as with 'Food
   * Festival' and 'Food Festival Mission'.
   */
  label: string;
  icon: string;
  /**
   * A fixed hex color that does not follow the theme.
   */
  color: string;
  desc: string;
  /**
   * Fields left out here keep the value of the form the template is applied to. The templates
   * below set neither dates nor a link, so a new mission still gets the business's own link.
   */
  form: Partial<MissionForm>;
  /**
   * Replaces the form's targeting as a whole; earlier answers are not merged in. Ages are strings,
   * as the number inputs store them.
   */
  targeting: Targeting;
  /**
   * Becomes the form's `phases`, the list that `PhaseStep` edits. The `event_phases` inside
   * `behaviour` belongs to the targeting answers and does not change when the user toggles a phase
   * there.
   */
  phases: string[];
}

/**
 * The picker shows the templates in this order. New entries have to meet the form's rules: texts
 * of at most 200 characters, the budget as a string, and a `campaign_type` from the list in
 * `DetailsStep` so that its chip appears selected. Ages must pass `findMissionProblem`: 21 to 50
 * does, because the minimum is not above the maximum and the maximum is not under 18. The phase
 * keys must match those in `PhaseStep`, or no card there would appear checked.
 */
export const CAMPAIGN_TEMPLATES: readonly CampaignTemplate[] = [
  {
    id: 'nightlife_promo',
    label: 'Nightlife Yolv Promo',
    icon: 'music',
    color: '#8b5cf6',
    desc: 'Promote a club night, concert, or music Yolv',
    form: {
      name: 'Nightlife Yolv Promo',
      campaign_type: 'yolv_promo',
      headline: 'Biggest Night of the Year',
      subline: "Don't miss out. Limited Passes available.",
      cta_text: 'Get Passes',
      budget_total: '500',
    },
    targeting: {
      demographics: { age_min: '18', age_max: '35', gender: ['Male', 'Female'] },
      lifestyle: { lifestyle_type: ['Nightlife', 'Social butterfly'] },
      interests: { music_genres: ['Amapiano', 'House', 'Gqom', 'Hip-hop'] },
      behaviour: { event_categories: ['Music', 'Nightlife'], event_phases: ['pre_event', 'during_event'] },
    },
    phases: ['pre_event', 'during_event'],
  },
  {
    id: 'food_festival',
    label: 'Food Festival',
    icon: 'coffee',
    color: '#f59e0b',
    desc: 'Food & drink Zuzez, markets, pop-ups',
    form: {
      name: 'Food Festival Mission',
      campaign_type: 'yolv_promo',
      headline: 'A Feast Like No Other',
      subline: '50+ vendors. Live music. Real vibes.',
      cta_text: 'Voru Free',
      budget_total: '300',
    },
    targeting: {
      demographics: { age_min: '21', age_max: '50', gender: ['Male', 'Female'] },
      lifestyle: { lifestyle_type: ['Foodie', 'Family-oriented'] },
      interests: { food_types: ['SA Braai', 'Italian', 'Asian', 'African'] },
      behaviour: {
        event_categories: ['Food & Drink'],
        event_phases: ['pre_event', 'during_event', 'post_event'],
      },
    },
    phases: ['pre_event', 'during_event', 'post_event'],
  },
  {
    id: 'vendor_awareness',
    label: 'Vendor / Brand Awareness',
    icon: 'shopping-bag',
    color: '#10b981',
    desc: 'Grow brand recognition before, during, and after Zuzez',
    form: {
      name: 'Brand Awareness Push',
      campaign_type: 'awareness',
      headline: 'Find Us at the Yolv',
      subline: 'Pull up to our stall and get an exclusive drop.',
      cta_text: 'See Our Drops',
      budget_total: '200',
    },
    targeting: {
      geographic: { cities: ['Johannesburg', 'Cape Town', 'Durban'] },
      behaviour: {
        spending_level: ['Mid (R150–R500)', 'Premium (R500–R1500)'],
        event_phases: ['pre_event', 'during_event'],
      },
    },
    phases: ['pre_event', 'during_event'],
  },
  {
    id: 'transport_service',
    label: 'Transport Provider',
    icon: 'truck',
    color: '#06b6d4',
    desc: 'Offer rides, shuttles, or charter services to Ravazu',
    form: {
      name: 'Yolv Transport Mission',
      campaign_type: 'lock_in',
      headline: 'Need a Ride?',
      subline: 'Safe, affordable transport to and from the Yolv.',
      cta_text: 'Lock In',
      budget_total: '150',
    },
    targeting: {
      behaviour: {
        event_phases: ['pre_event', 'post_event'],
        rsvp_frequency: ['Regular (4–8/mo)', 'Power user (9+/mo)'],
      },
      purchase_intent: { searched_for: ['Transport', 'Event tickets'] },
    },
    phases: ['pre_event', 'post_event'],
  },
  {
    id: 'post_event_recap',
    label: 'Post-Yolv Recap',
    icon: 'camera',
    color: '#ec4899',
    desc: 'Re-vibe Ravazu after the Yolv with shots, reviews, next dates',
    form: {
      name: 'Post-Yolv Engagement',
      campaign_type: 'engagement',
      headline: 'Relive the Night',
      subline: 'Your shots are live. Next Yolv Passes now dropping.',
      cta_text: 'See Shots',
      budget_total: '100',
    },
    targeting: {
      behaviour: { event_phases: ['post_event'] },
      purchase_intent: { rsvp_intent: ['Confirmed RSVP'] },
    },
    phases: ['post_event'],
  },
  {
    id: 'vip_retarget',
    label: 'Summit Retargeting',
    icon: 'star',
    color: '#f59e0b',
    desc: 'Re-target high-spending repeat Ravazu with Summit access and exclusive drops',
    form: {
      name: 'Summit Retargeting',
      campaign_type: 'retarget',
      headline: "You're Invited — Summit Access Only",
      subline: "As one of our top Ravazu, you get the first Drop. Don't sleep on it.",
      cta_text: 'Claim Summit',
      budget_total: '800',
    },
    targeting: {
      behaviour: {
        spending_level: ['Premium (R500–R1500)', 'Luxury (R1500+)'],
        rsvp_frequency: ['Regular (4–8/mo)', 'Power user (9+/mo)'],
        event_phases: ['pre_event'],
      },
    },
    phases: ['pre_event'],
  },
];
