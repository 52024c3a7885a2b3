export interface BadgeInfo {
  id: string;
  /** Name of a Material icon. */
  icon: string;
  name: string;
  description: string;
}

export const BADGE_CATALOGUE: readonly BadgeInfo[] = [
  { id: 'first_yolv', icon: 'party-popper', name: 'First Yolv', description: 'Created your first event' },
  { id: '100_vibes', icon: 'lightning-bolt', name: '100 Vibes', description: 'Reached 100 vibe score' },
  { id: '500_vibes', icon: 'fire', name: 'Voru Force', description: 'Reached 500 vibe score' },
  { id: '1000_vibes', icon: 'crown', name: 'Royal Raroz', description: 'Reached 1,000 vibe score' },
  {
    id: 'social_butterfly',
    icon: 'butterfly',
    name: 'Social Butterfly',
    description: 'Following 50+ people',
  },
  {
    id: 'night_owl',
    icon: 'owl',
    name: 'Night Owl',
    description: '5+ RSVPs to late-night events (after 10pm)',
  },
  {
    id: 'explorer',
    icon: 'map-search',
    name: 'Explorer',
    description: 'RSVPd to events in 3+ different cities',
  },
  { id: 'echo_chamber', icon: 'volume-high', name: 'Echo Chamber', description: 'Posted 20+ echoes' },
  { id: 'yolv_master', icon: 'trophy', name: 'Yolv Master', description: 'Posted 5+ events' },
  {
    id: 'popular_host',
    icon: 'star',
    name: 'Popular Host',
    description: 'An event you posted got 50+ vibes',
  },
  { id: 'connector', icon: 'handshake', name: 'Connector', description: 'Referred 3+ friends who joined' },
  {
    id: 'verified_citizen',
    icon: 'check-decagram',
    name: 'Verified',
    description: 'Profile fully completed',
  },
  {
    id: 'early_adopter',
    icon: 'rocket-launch',
    name: 'Early Adopter',
    description: 'One of the first 500 Ravazu',
  },
  { id: 'super_saver', icon: 'bookmark', name: 'Super Saver', description: 'Saved 20+ events' },
  { id: 'rsvp_king', icon: 'mailbox', name: 'RSVP King', description: 'RSVPd to 10+ events' },
  {
    id: 'vibe_scout',
    icon: 'compass',
    name: 'Voru Rovor',
    description: 'Checked in 5+ times at local venues',
  },
  { id: 'event_machine', icon: 'rocket', name: 'Event Machine', description: 'Posted 10+ events' },
  { id: 'impresario', icon: 'crown-outline', name: 'Impresario', description: 'Posted 25+ events' },
  {
    id: 'headliner',
    icon: 'star-circle',
    name: 'Headliner',
    description: 'An event you posted hit 100+ vibes',
  },
  { id: 'vibe_legend', icon: 'shield-star', name: 'Voru Legend', description: 'Reached 2,500 vibe score' },
  { id: 'vibe_deity', icon: 'flare', name: 'Voru Deity', description: 'Reached 5,000 vibe score' },
  { id: 'networker', icon: 'account-multiple', name: 'Networker', description: 'Following 10+ people' },
  { id: 'influencer', icon: 'account-star', name: 'Influencer', description: 'Following 100+ people' },
  { id: 'first_voice', icon: 'comment-text', name: 'First Voice', description: 'Posted your first echo' },
  { id: 'town_crier', icon: 'bullhorn', name: 'Town Crier', description: 'Posted 100+ echoes' },
  { id: 'collector', icon: 'bookmark-multiple', name: 'Collector', description: 'Saved 5+ events' },
  { id: 'recruiter', icon: 'account-plus', name: 'Recruiter', description: 'Referred a friend who joined' },
  {
    id: 'kingmaker',
    icon: 'account-supervisor-circle',
    name: 'Kingmaker',
    description: 'Referred 10+ friends who joined',
  },
  {
    id: 'touched_down',
    icon: 'map-marker-check',
    name: 'Touched Down',
    description: 'Logged your first check-in',
  },
  { id: 'local_legend', icon: 'medal', name: 'Local Legend', description: 'Checked in 25+ times' },
  { id: 'committed', icon: 'calendar-check', name: 'Committed', description: 'RSVPd to your first event' },
  { id: 'always_out', icon: 'calendar-star', name: 'Always Out', description: 'RSVPd to 25+ events' },
  { id: 'globetrotter', icon: 'earth', name: 'Globetrotter', description: 'RSVPd to events in 5+ cities' },
  {
    id: 'early_bird',
    icon: 'weather-sunset-up',
    name: 'Early Bird',
    description: '5+ RSVPs to daytime events (before noon)',
  },
  {
    id: 'loyal_raroz',
    icon: 'diamond-stone',
    name: 'Loyal Raroz',
    description: 'Opened the app 7 days in a row',
  },
  {
    id: 'social_elite',
    icon: 'creation',
    name: 'Social Elite',
    description: 'Reached the highest integrity score',
  },
];
