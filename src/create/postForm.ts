export const MAX_MEDIA_FILES = 30;
/** Maximum number of categories, tour stops, programme slots or dates the database accepts. */
export const MAX_LIST_ENTRIES = 100;
export const MAX_TICKET_TIERS = 50;
export const MAX_TIER_NAME_LENGTH = 60;
export const MAX_TOUR_NAME_LENGTH = 100;
/** Maximum length of a comma-separated list of names. */
export const MAX_NAME_LIST_LENGTH = 1000;

export const EVENT_FORMATS = [
  'Social',
  'Concert',
  'Workshop',
  'Festival',
  'Meetup',
  'Party',
  'Conference',
  'Pop-Up',
  'Rave',
  'Market',
  'Retreat',
  'Competition',
] as const;

/** 0 means no minimum age. */
export const MIN_AGE_CHOICES = [0, 13, 16, 18, 21, 25, 30, 35] as const;
export const MAX_AGE_CHOICES = [0, 17, 20, 25, 30, 35, 45, 99] as const;

export interface FormMediaItem {
  /** Local file. */
  uri: string;
  type: 'image' | 'video';
  name: string;
  mimeType?: string;
  /** URL after the upload; prevents a second upload. */
  url?: string;
  /** Error message of the last upload. */
  problem?: string;
}

export interface SlotValues {
  time: string;
  title: string;
  performer: string;
  notes: string;
  day?: number;
}
export type ScheduleItem = SlotValues & { id: string };

export interface ExtraTier {
  name: string;
  price: string;
}

export interface TourStopForm {
  /** Id of the stop and of its event, so that a retry doesn't create a second event. */
  id: string;
  venue: string;
  city: string;
  date: string | null;
  hour: number;
  minute: number;
  timeSet: boolean;
  ticketUrl: string;
  /** Position in the tour, set once the stop's event is stored. */
  storedAs?: number;
}

export type RecurrenceType = 'weekly' | 'monthly' | 'annually' | 'custom';

/** Values of all three steps. Dates are "YYYY-MM-DD". */
export interface PostForm {
  title: string;
  /** The poster contains the details. */
  posterMode: boolean;
  description: string;
  address: string;
  city: string;
  lat: number | null;
  lon: number | null;
  /** Address that the position was geocoded from, or null if it was pinned by hand. */
  locatedFor: string | null;
  powerBackup: string | null;
  eventTags: string[];
  secretAct: string;
  revealThreshold: string;
  contactPhone: string;
  contactEmail: string;
  pickedDate: string | null;
  pickedHour: number;
  pickedMinute: number;
  timeSet: boolean;
  endDate: string | null;
  endHour: number | null;
  endMinute: number | null;
  endTimeSet: boolean;
  isTour: boolean;
  tourId: string;
  tourName: string;
  tourStops: TourStopForm[];
  isRecurring: boolean;
  recurrence_type: RecurrenceType;
  recurrence_interval: number;
  /** 0 = Sunday, in the order of selection. */
  recurrence_days: number[];
  recurrenceEndDate: string | null;
  customDates: string[];
  mediaItems: FormMediaItem[];
  scheduleItems: ScheduleItem[];
  slotFormOpen: boolean;
  newSlot: SlotValues;
  competitionId: string | null;
  /** Name of a league that doesn't exist yet. */
  newLeague: string;
  selectedCategories: string[];
  eventType: string;
  ticketUrl: string;
  ageMin: number;
  ageMax: number;
  genders: string[];
  community_tags: string[];
  languages: string[];
  /** Comma-separated names, as in the three fields below. */
  clansText: string;
  surnamesText: string;
  careersText: string;
  villagesText: string;
  /** 0 = unlimited. */
  radius_km: number;
  matchAll: boolean;
  entryPrice: string;
  vipPrice: string;
  vvipPrice: string;
  extraTiers: ExtraTier[];
  /** Maximum number of guests in digits; empty if unlimited. */
  capacity: string;
}

export const EMPTY_SLOT: SlotValues = { time: '', title: '', performer: '', notes: '', day: 1 };

export const EMPTY_FORM: PostForm = {
  title: '',
  posterMode: false,
  description: '',
  address: '',
  city: '',
  lat: null,
  lon: null,
  locatedFor: null,
  powerBackup: null,
  eventTags: [],
  secretAct: '',
  revealThreshold: '',
  contactPhone: '',
  contactEmail: '',
  pickedDate: null,
  pickedHour: 20,
  pickedMinute: 0,
  timeSet: false,
  endDate: null,
  endHour: null,
  endMinute: null,
  endTimeSet: false,
  isTour: false,
  tourId: '',
  tourName: '',
  tourStops: [],
  isRecurring: false,
  recurrence_type: 'weekly',
  recurrence_interval: 1,
  recurrence_days: [],
  recurrenceEndDate: null,
  customDates: [],
  mediaItems: [],
  scheduleItems: [],
  slotFormOpen: false,
  newSlot: EMPTY_SLOT,
  competitionId: null,
  newLeague: '',
  selectedCategories: [],
  eventType: '',
  ticketUrl: '',
  ageMin: 0,
  ageMax: 0,
  genders: [],
  community_tags: [],
  languages: [],
  clansText: '',
  surnamesText: '',
  careersText: '',
  villagesText: '',
  radius_km: 0,
  matchAll: false,
  entryPrice: '',
  vipPrice: '',
  vvipPrice: '',
  extraTiers: [],
  capacity: '',
};
