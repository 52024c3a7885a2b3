/**
 * Defines the types of block a store page can hold, with the label, icon and description of each,
 * and the default content per type. The list is the source of the type names: the union is derived
 * from it, and the defaults are keyed by that union, so a new entry here doesn't compile until it
 * has defaults too. Form fields are looked up separately and may be absent for a type.
 */
export const BLOCK_TYPES = [
  { type: 'hero', label: 'Hero Banner', icon: 'image', desc: 'Big headline, tagline, and CTA button' },
  { type: 'text', label: 'Text Block', icon: 'file-text', desc: 'Rich formatted text section' },
  { type: 'gallery', label: 'Photo Gallery', icon: 'grid', desc: 'Image grid or carousel' },
  { type: 'cta', label: 'Call to Action', icon: 'zap', desc: 'Bold action button with subtext' },
  { type: 'countdown', label: 'Countdown Timer', icon: 'clock', desc: 'Live countdown to your event' },
  { type: 'testimonials', label: 'Testimonials', icon: 'star', desc: 'Reviews and quotes from attendees' },
  { type: 'services', label: 'Services / Pricing', icon: 'package', desc: 'Service cards with prices' },
  { type: 'contact', label: 'Contact Form', icon: 'mail', desc: 'Lead capture form' },
  { type: 'promotions', label: 'Deals & Promos', icon: 'tag', desc: 'Showcase active discounts or vouchers' },
  { type: 'socials', label: 'Social Links', icon: 'share-2', desc: 'Instagram, TikTok, WhatsApp, etc.' },
  { type: 'stats', label: 'Stats Bar', icon: 'bar-chart-2', desc: 'Key numbers — events, attendees, etc.' },
  { type: 'map', label: 'Map / Location', icon: 'map-pin', desc: 'Embedded map or address block' },
  { type: 'faq', label: 'FAQ', icon: 'help-circle', desc: 'Collapsible questions and answers' },
  { type: 'video', label: 'Video Embed', icon: 'video', desc: 'YouTube or direct video link' },
  { type: 'team', label: 'Team Members', icon: 'users', desc: 'Introduce your crew' },
  { type: 'sponsors', label: 'Sponsors Wall', icon: 'award', desc: 'Display sponsor logos and tiers' },
] as const;
/**
 * Takes the `type` of any element, which gives 'hero' | 'text' | 'gallery' and so on. This relies
 * on `as const` above; without it the result would be plain string.
 */
export type BlockType = (typeof BLOCK_TYPES)[number]['type'];

/** Content of a block; its keys depend on the type. */
export type BlockConfig = Record<string, unknown>;

/**
 * The keys must match those of the form fields, such as `urls` and `layout` for a gallery, or a
 * field would start without its default. These objects exist once for the whole app, so change a
 * copy: editing one in place would alter the defaults for later blocks as well.
 */
export const BLOCK_DEFAULT_CONFIG: Record<BlockType, BlockConfig> = {
  hero: { headline: '', tagline: '', cta_text: 'Learn More', cta_url: '', bg_color: '' },
  text: { content: '', align: 'left' },
  gallery: { urls: [], layout: 'grid' },
  cta: { headline: '', subtext: '', button_text: 'Get Started', button_url: '', color: '' },
  countdown: { target_date: '', label: '' },
  testimonials: { items: [] },
  services: { items: [], currency: 'R' },
  contact: { email: '', fields: ['name', 'email', 'message'] },
  promotions: { items: [], currency: 'R' },
  socials: { instagram: '', tiktok: '', whatsapp: '', twitter: '', youtube: '' },
  stats: { items: [] },
  map: { address: '', embed_url: '' },
  faq: { items: [] },
  video: { url: '', title: '' },
  team: { members: [] },
  sponsors: { tiers: [] },
};

/** Returns the block type's label, icon and description; undefined for types of newer app versions. */
export const findBlockType = (type: string) => BLOCK_TYPES.find((kind) => kind.type === type);
