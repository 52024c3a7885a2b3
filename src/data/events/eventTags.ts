/** Practical information about an event, such as access and safety. Events store the keys. */
export const EVENT_TAGS = [
  { key: 'wheelchair', label: 'Wheelchair access', emoji: '♿', color: '#38bdf8', group: 'Access' },
  {
    key: 'accessible_restroom',
    label: 'Accessible restroom',
    emoji: '🚻',
    color: '#38bdf8',
    group: 'Access',
  },
  { key: 'seating', label: 'Seating', emoji: '🪑', color: '#38bdf8', group: 'Access' },
  { key: 'quiet_zone', label: 'Quiet zone', emoji: '🌙', color: '#a78bfa', group: 'Access' },
  { key: 'strobe', label: 'Strobe lights', emoji: '⚠️', color: '#f59e0b', group: 'Sensory' },
  { key: 'loud', label: 'Very loud', emoji: '🔊', color: '#f59e0b', group: 'Sensory' },
  { key: 'pyro', label: 'Pyrotechnics', emoji: '🎆', color: '#f59e0b', group: 'Sensory' },
  { key: 'sober_friendly', label: 'Sober-friendly', emoji: '🚭', color: '#10b981', group: 'Voru' },
  { key: 'all_ages', label: 'All ages', emoji: '👪', color: '#10b981', group: 'Voru' },
  { key: 'gated_parking', label: 'Gated parking', emoji: '🅿️', color: '#34d399', group: 'Safety' },
  { key: 'car_guards', label: 'Car guards', emoji: '🦺', color: '#34d399', group: 'Safety' },
  { key: 'uber_dropoff', label: 'Uber drop-off', emoji: '🚕', color: '#34d399', group: 'Safety' },
  { key: 'eco_friendly', label: 'Eco-friendly', emoji: '🌱', color: '#84cc16', group: 'Eco' },
  { key: 'near_transit', label: 'Near transit', emoji: '🚆', color: '#06b6d4', group: 'Transit' },
];

export type EventTag = (typeof EVENT_TAGS)[number];

export const EVENT_TAG_MAP: Record<string, EventTag | undefined> = Object.fromEntries(
  EVENT_TAGS.map((tag) => [tag.key, tag]),
);
