/*
 * Describes as data which form fields a block type has, and how the items of its lists are stored
 * and shown. A lookup by type gives the fields in form order; `kind` tells them apart, and `key`
 * names the property of the block's config that a field edits. The same descriptions serve when a
 * config is stored, where they tell which values are links and which lists may have an entry still
 * to add.
 */
import type { TextFieldProps } from '../../ui/TextField';
import { textOf } from './blockConfig';
import type { BlockConfig, BlockType } from './blockTypes';

/**
 * A field without `kind` is a text field. The input mode 'url' does more than suggest a keyboard:
 * it marks the value as a link, which blockForm passes through normalizeUrl.
 */
interface TextBlockField extends Pick<TextFieldProps, 'label' | 'placeholder' | 'multiline' | 'inputMode'> {
  kind?: 'text';
  key: string;
}

interface ChoiceBlockField {
  kind: 'choice';
  key: string;
  label: string;
  options: string[];
}

interface DateTimeBlockField {
  kind: 'moment';
  key: string;
  label: string;
}

/** List field: each new item is typed into `inputs` and then added. */
export interface ListBlockField {
  kind: 'entries';
  key: string;
  label: string;
  /** Label of the add button, which is enabled once the first input has text. */
  add: string;
  /**
   * Order matters: appendEntry adds nothing while the first input is blank, so the required one
   * must come first. The list must not be empty, because the first input is read without a check.
   */
  inputs: TextBlockField[];
  /** Converts the inputs to the stored value; by default an object of them. */
  make?: (entry: Record<string, string>) => unknown;
  /** Text of an item in the list. */
  row: (item: unknown, config: BlockConfig) => string;
}

export type BlockField = TextBlockField | ChoiceBlockField | DateTimeBlockField | ListBlockField;

/**
 * Sets the input mode that gets the link completed on storing, so address fields should be built
 * with this helper.
 */
const linkField = (key: string, label: string, placeholder = 'https://...'): TextBlockField => ({
  key,
  label,
  placeholder,
  inputMode: 'url',
});
/**
 * Shared by services and promotions, which both keep the symbol beside their items, once for the
 * whole list.
 */
const CURRENCY_FIELD: TextBlockField = { key: 'currency', label: 'Currency Symbol', placeholder: 'R' };

/** Form fields by block type; types without an entry have none. */
const BLOCK_FIELDS: Partial<Record<BlockType, BlockField[]>> = {
  hero: [
    { key: 'headline', label: 'Headline *' },
    { key: 'tagline', label: 'Tagline' },
    { key: 'cta_text', label: 'CTA Button Text' },
    linkField('cta_url', 'CTA URL (optional)'),
    { key: 'bg_color', label: 'Background Color (hex)', placeholder: '#00f2ff' },
  ],
  text: [
    { key: 'content', label: 'Content', multiline: true },
    { kind: 'choice', key: 'align', label: 'Text Align', options: ['left', 'center', 'right'] },
  ],
  gallery: [
    { kind: 'choice', key: 'layout', label: 'Layout', options: ['grid', 'carousel'] },
    {
      kind: 'entries',
      key: 'urls',
      label: 'Images',
      add: 'ADD IMAGE',
      inputs: [linkField('url', 'Add Image URL')],
      // Stores the bare address instead of an object, so `urls` is a list of strings and String is
      // enough for the row. The address arrives here already trimmed and completed.
      make: ({ url }) => url,
      row: String,
    },
  ],
  cta: [
    { key: 'headline', label: 'Headline' },
    { key: 'subtext', label: 'Subtext' },
    { key: 'button_text', label: 'Button Text' },
    linkField('button_url', 'Button URL'),
    { key: 'color', label: 'Button Color (hex)', placeholder: '#00f2ff' },
  ],
  countdown: [
    { kind: 'moment', key: 'target_date', label: 'Target Date' },
    { key: 'label', label: 'Label', placeholder: 'Event starts in' },
  ],
  services: [
    CURRENCY_FIELD,
    {
      kind: 'entries',
      key: 'items',
      label: 'Add Service',
      add: 'ADD',
      inputs: [
        { key: 'name', label: 'Service Name' },
        { key: 'price', label: 'Price', inputMode: 'decimal' },
        { key: 'desc', label: 'Description' },
      ],
      // With the name "Haircut", the price "150" and the currency "R" this gives "Haircut — R150".
      // An empty currency falls back to R.
      row: (item, config) =>
        `${textOf(item, 'name')} — ${textOf(config, 'currency') || 'R'}${textOf(item, 'price')}`,
    },
  ],
  contact: [
    {
      key: 'email',
      label: 'Contact Email',
      placeholder: 'bookings@yourplace.co.za',
      inputMode: 'email',
    },
  ],
  promotions: [
    CURRENCY_FIELD,
    {
      kind: 'entries',
      key: 'items',
      label: 'Add Promotion',
      add: 'ADD DEAL',
      inputs: [
        { key: 'title', label: 'Promo Title (e.g. Early Bird)' },
        { key: 'value', label: 'Discount (e.g. 15% or R50)' },
        { key: 'req', label: 'Min Voru Score', inputMode: 'numeric' },
      ],
      // The value "15%" and the title "Early Bird" without a score give "15% — Early Bird (Score:
      // 0+)", since an empty `req` turns into 0.
      row: (item) =>
        `${textOf(item, 'value')} — ${textOf(item, 'title')} (Score: ${textOf(item, 'req') || 0}+)`,
    },
  ],
  socials: [
    { key: 'instagram', label: 'Instagram', placeholder: 'Instagram handle' },
    { key: 'tiktok', label: 'TikTok', placeholder: 'TikTok handle' },
    { key: 'whatsapp', label: 'WhatsApp', placeholder: 'WhatsApp number', inputMode: 'tel' },
    { key: 'twitter', label: 'Twitter', placeholder: 'Twitter/X handle' },
    linkField('youtube', 'YouTube', 'YouTube URL'),
  ],
  stats: [
    {
      kind: 'entries',
      key: 'items',
      label: 'Add Stat',
      add: 'ADD',
      inputs: [
        { key: 'label', label: 'Label' },
        { key: 'value', label: 'Value' },
      ],
      row: (item) => `${textOf(item, 'label')}: ${textOf(item, 'value')}`,
    },
  ],
  map: [
    { key: 'address', label: 'Address', placeholder: '123 Main St, Johannesburg' },
    linkField('embed_url', 'Google Maps Embed URL (optional)'),
  ],
  faq: [
    {
      kind: 'entries',
      key: 'items',
      label: 'Add FAQ Item',
      add: 'ADD',
      inputs: [
        { key: 'q', label: 'Question' },
        { key: 'a', label: 'Answer', multiline: true },
      ],
      // Shows the question alone; the answer is stored with the item but isn't part of the row.
      row: (item) => textOf(item, 'q'),
    },
  ],
  video: [linkField('url', 'Video URL (YouTube or direct)'), { key: 'title', label: 'Caption' }],
};

/**
 * Takes any string, because a stored type may be unknown here. Such types, and known ones without
 * fields such as team, give an empty list, so a caller can loop over the result without a check.
 */
export const blockFieldsOf = (type: string): BlockField[] => BLOCK_FIELDS[type as BlockType] ?? [];
