interface TargetingField {
  key: string;
  label: string;
  /** Selectable options, free text tags, or a number. */
  type: 'multi' | 'tags' | 'number';
  options?: readonly string[];
  placeholder?: string;
  /** The field restricts who sees the mission. Fields without this flag are only notes for the owner. */
  decides?: true;
}

export interface TargetingCategory {
  key:
    | 'demographics'
    | 'lifestyle'
    | 'behaviour'
    | 'geographic'
    | 'professional'
    | 'interests'
    | 'time_based'
    | 'purchase_intent';
  label: string;
  icon: string;
  fields: readonly TargetingField[];
}

/** Audience fields of the mission form. `targetingOptions` maps them to profile data. */
export const TARGETING_TAXONOMY: readonly TargetingCategory[] = [
  {
    key: 'demographics',
    label: 'Demographics',
    icon: 'user',
    fields: [
      { key: 'surnames', label: 'Surnames', type: 'tags', placeholder: 'e.g. Dlamini, Naidoo, Botha' },
      {
        key: 'languages',
        label: 'Languages',
        type: 'multi',
        options: [
          'Zulu',
          'Xhosa',
          'Afrikaans',
          'English',
          'Sotho',
          'Tswana',
          'Venda',
          'Tsonga',
          'Ndebele',
          'Swati',
          'French',
          'Portuguese',
        ],
      },
      { key: 'age_min', label: 'Min Age', type: 'number', decides: true, placeholder: '18' },
      { key: 'age_max', label: 'Max Age', type: 'number', decides: true, placeholder: '45' },
      {
        key: 'gender',
        label: 'Gender',
        type: 'multi',
        decides: true,
        options: ['Male', 'Female', 'Non-binary', 'All'],
      },
      {
        key: 'nationality',
        label: 'Nationality',
        type: 'multi',
        options: [
          'South African',
          'Zimbabwean',
          'Mozambican',
          'Malawian',
          'Nigerian',
          'Congolese',
          'Zambian',
          'Other',
        ],
      },
    ],
  },
  {
    key: 'lifestyle',
    label: 'Lifestyle',
    icon: 'heart',
    fields: [
      {
        key: 'religion',
        label: 'Religion',
        type: 'multi',
        options: ['Christian', 'Muslim', 'Hindu', 'Jewish', 'Atheist', 'Other'],
      },
      {
        key: 'church_type',
        label: 'Church Type',
        type: 'multi',
        options: [
          'Catholic',
          'Pentecostal',
          'Baptist',
          'Anglican',
          'Methodist',
          'Zion',
          'Charismatic',
          'Other',
        ],
      },
      {
        key: 'sports',
        label: 'Sports',
        type: 'multi',
        options: [
          'Soccer',
          'Rugby',
          'Cricket',
          'Basketball',
          'Tennis',
          'Golf',
          'Boxing',
          'Running',
          'Swimming',
          'Gym',
          'Cycling',
          'Hiking',
        ],
      },
      {
        key: 'car_brands',
        label: 'Car Brand',
        type: 'multi',
        options: [
          'BMW',
          'Mercedes',
          'Audi',
          'Toyota',
          'VW',
          'Ford',
          'Honda',
          'Kia',
          'Hyundai',
          'Chevrolet',
          'No car',
        ],
      },
      {
        key: 'lifestyle_type',
        label: 'Lifestyle',
        type: 'multi',
        options: [
          'Nightlife',
          'Family-oriented',
          'Fitness',
          'Foodie',
          'Traveller',
          'Homebody',
          'Social butterfly',
          'Creative',
        ],
      },
      {
        key: 'fav_colors',
        label: 'Favourite Colours',
        type: 'multi',
        options: ['Black', 'White', 'Blue', 'Red', 'Green', 'Gold', 'Purple', 'Orange', 'Pink'],
      },
      {
        key: 'diet',
        label: 'Diet / Food',
        type: 'multi',
        options: ['Omnivore', 'Vegetarian', 'Vegan', 'Halaal', 'Kosher', 'Keto', 'Gluten-free'],
      },
    ],
  },
  {
    key: 'behaviour',
    label: 'Behaviour',
    icon: 'activity',
    fields: [
      {
        key: 'event_categories',
        label: 'Event Interests',
        type: 'multi',
        decides: true,
        options: [
          'Music',
          'Food & Drink',
          'Sport',
          'Art',
          'Comedy',
          'Business',
          'Fashion',
          'Tech',
          'Wellness',
          'Culture',
          'Nightlife',
          'Family',
        ],
      },
      {
        key: 'spending_level',
        label: 'Spending Level',
        type: 'multi',
        options: ['Budget (R0–R150)', 'Mid (R150–R500)', 'Premium (R500–R1500)', 'Luxury (R1500+)'],
      },
      {
        key: 'rsvp_frequency',
        label: 'RSVP Frequency',
        type: 'multi',
        options: ['First-timer', 'Occasional (1–3/mo)', 'Regular (4–8/mo)', 'Power user (9+/mo)'],
      },
      {
        key: 'event_phases',
        label: 'Event Phases',
        type: 'multi',
        options: ['pre_event', 'during_event', 'post_event'],
      },
      { key: 'device_type', label: 'Device', type: 'multi', options: ['iPhone', 'Android', 'Any'] },
      {
        key: 'app_session_time',
        label: 'Daily Active Time',
        type: 'multi',
        options: ['< 5 min', '5–15 min', '15–30 min', '30+ min'],
      },
    ],
  },
  {
    key: 'geographic',
    label: 'Geographic',
    icon: 'map-pin',
    fields: [
      {
        key: 'cities',
        label: 'Cities',
        type: 'multi',
        decides: true,
        options: [
          'Johannesburg',
          'Cape Town',
          'Durban',
          'Pretoria',
          'Port Elizabeth',
          'Bloemfontein',
          'East London',
          'Nelspruit',
          'Polokwane',
          'Kimberley',
        ],
      },
      {
        key: 'suburbs',
        label: 'Suburbs / Areas',
        type: 'tags',
        placeholder: 'e.g. Sandton, Soweto, Observatory',
      },
      { key: 'radius_km', label: 'Radius (km) from venue', type: 'number', placeholder: '10' },
      {
        key: 'province',
        label: 'Province',
        type: 'multi',
        options: [
          'Gauteng',
          'Western Cape',
          'KwaZulu-Natal',
          'Eastern Cape',
          'Limpopo',
          'Mpumalanga',
          'North West',
          'Free State',
          'Northern Cape',
        ],
      },
    ],
  },
  {
    key: 'professional',
    label: 'Professional',
    icon: 'briefcase',
    fields: [
      {
        key: 'industries',
        label: 'Industry',
        type: 'multi',
        options: [
          'Tech',
          'Finance',
          'Healthcare',
          'Education',
          'Entertainment',
          'Retail',
          'Construction',
          'Government',
          'NGO',
          'Hospitality',
          'Creative',
          'Other',
        ],
      },
      {
        key: 'job_types',
        label: 'Job Type',
        type: 'multi',
        options: [
          'Student',
          'Graduate',
          'Entry-level',
          'Mid-level',
          'Senior',
          'Executive',
          'Entrepreneur',
          'Freelancer',
          'Unemployed',
        ],
      },
      {
        key: 'income_band',
        label: 'Income Band',
        type: 'multi',
        options: ['< R5K/mo', 'R5K–R15K', 'R15K–R30K', 'R30K–R60K', 'R60K+'],
      },
      {
        key: 'education',
        label: 'Education',
        type: 'multi',
        options: ['High school', 'Diploma', 'Degree', 'Honours', 'Masters', 'PhD'],
      },
    ],
  },
  {
    key: 'interests',
    label: 'Interests',
    icon: 'music',
    fields: [
      {
        key: 'music_genres',
        label: 'Music Genres',
        type: 'multi',
        decides: true,
        options: [
          'Amapiano',
          'Afrobeats',
          'House',
          'Hip-hop',
          'R&B',
          'Pop',
          'Rock',
          'Jazz',
          'Gospel',
          'Gqom',
          'Kwaito',
          'Classical',
          'Electronic',
          'Country',
        ],
      },
      {
        key: 'fashion_styles',
        label: 'Fashion Style',
        type: 'multi',
        decides: true,
        options: ['Streetwear', 'Formal', 'Traditional', 'Casual', 'Luxury', 'Vintage', 'Sports'],
      },
      {
        key: 'food_types',
        label: 'Favourite Cuisines',
        type: 'multi',
        decides: true,
        options: [
          'SA Braai',
          'Italian',
          'Asian',
          'American',
          'Indian',
          'Middle Eastern',
          'African',
          'Mediterranean',
          'Mexican',
        ],
      },
      {
        key: 'hobbies',
        label: 'Hobbies',
        type: 'multi',
        decides: true,
        options: [
          'Gaming',
          'Reading',
          'Cooking',
          'Photography',
          'Dancing',
          'Art',
          'Gardening',
          'Crafts',
          'DIY',
          'Meditation',
          'Yoga',
        ],
      },
      {
        key: 'social_causes',
        label: 'Social Causes',
        type: 'multi',
        decides: true,
        options: [
          'Environment',
          'Youth development',
          'Education',
          'Health',
          'Gender equality',
          'Animal welfare',
        ],
      },
    ],
  },
  {
    key: 'time_based',
    label: 'Time-Based',
    icon: 'clock',
    fields: [
      {
        key: 'best_times',
        label: 'Best Time to Reach',
        type: 'multi',
        options: [
          'Morning (6–10am)',
          'Midday (10am–2pm)',
          'Afternoon (2–6pm)',
          'Evening (6–10pm)',
          'Late night (10pm+)',
        ],
      },
      {
        key: 'best_days',
        label: 'Best Days',
        type: 'multi',
        options: ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'],
      },
      {
        key: 'season',
        label: 'Season',
        type: 'multi',
        options: ['Summer (Dec–Feb)', 'Autumn (Mar–May)', 'Winter (Jun–Aug)', 'Spring (Sep–Nov)'],
      },
    ],
  },
  {
    key: 'purchase_intent',
    label: 'Purchase Intent',
    icon: 'trending-up',
    fields: [
      {
        key: 'searched_for',
        label: 'Recently Searched',
        type: 'multi',
        options: ['Event tickets', 'Transport', 'Outfits', 'Hotels', 'Food & drink', 'Party supplies'],
      },
      {
        key: 'viewed_categories',
        label: 'Browsed Categories',
        type: 'multi',
        options: ['Music events', 'Sport events', 'Food festivals', 'Fashion shows', 'Art exhibitions'],
      },
      {
        key: 'rsvp_intent',
        label: 'RSVP Intent',
        type: 'multi',
        options: ['Confirmed RSVP', 'Maybe', 'Viewed event 2+x', 'Saved event'],
      },
    ],
  },
];

type FieldValues = Partial<Record<string, string[] | string>>;

/** Holds only filled categories. `event_phases` lists the phases in which the mission is shown. */
export type Targeting = Partial<Record<TargetingCategory['key'], FieldValues>> & { event_phases?: string[] };

const hasValue = (value: unknown) => (Array.isArray(value) ? value.length > 0 : !!value);

/** Counts the filled fields of a category. */
export const countFilledFields = (values: FieldValues | undefined) =>
  Object.values(values ?? {}).filter(hasValue).length;

const MIN_REACH = 100;

/**
 * Estimates how many members a mission reaches. Each filled field that decides who sees it reduces the audience
 * by a fixed share.
 */
export function estimateReach(targeting: Targeting, members: number) {
  let reach = members;
  for (const { key, fields } of TARGETING_TAXONOMY) {
    for (const field of fields) {
      const value = targeting[key]?.[field.key];
      const isEverybody = Array.isArray(value) && value.includes('All');
      if (!field.decides || !hasValue(value) || isEverybody) continue;
      reach = Math.floor(reach * (Array.isArray(value) ? 0.75 : 0.85));
    }
  }
  return Math.max(Math.min(MIN_REACH, members), reach);
}
