/** Gig categories; the first is the default. */
export const GIG_CATEGORIES = [
  { key: 'moving', label: 'Moving', icon: 'truck', color: '#f97316' },
  { key: 'assembly', label: 'Assembly', icon: 'tool', color: '#8b5cf6' },
  { key: 'packing', label: 'Packing', icon: 'box', color: '#3b82f6' },
  { key: 'crew', label: 'Event Crew', icon: 'users', color: '#10b981' },
] as const;

export type GigCategory = (typeof GIG_CATEGORIES)[number]['key'];

export const gigCategoryOf = (key: string) =>
  GIG_CATEGORIES.find((category) => category.key === key) ?? GIG_CATEGORIES[0];
