/*
 * Collects the details a host may leave out, each group in a collapsible row. The option lists are
 * prepared once at module level, then used twice: as chips inside a row and as the source of its
 * caption. The component keeps no state of its own, since values are read from the shared form and
 * each change is sent back as a partial update through set.
 */
import { MAX_LENGTHS } from '../core/text/limits';
import { EVENT_TAGS } from '../data/events/eventTags';
import { POWER_BACKUP_LABELS } from '../eventkit/powerBackup';
import { ChipRow } from '../ui/ChipRow';
import { TextField } from '../ui/TextField';
import { CollapsibleRow } from './CollapsibleRow';
import { SecretActFields } from './SecretActFields';
import type { PostEventForm } from './usePostEvent';

/**
 * Turns the label map into the array that ChipRow takes. The map's key travels along as the value
 * saved in form.powerBackup.
 */
const POWER_BACKUP_OPTIONS = Object.entries(POWER_BACKUP_LABELS).map(([key, { label, icon }]) => ({
  key,
  label,
  icon,
}));
/**
 * The key is widened to string so that these options fit the same helper and chip row as the power
 * options, and so match against plain string keys.
 */
const EVENT_TAG_OPTIONS = EVENT_TAGS.map(({ key, label, emoji, color }) => ({
  key: key as string,
  label: `${emoji} ${label}`,
  color,
}));

/**
 * Filters the options rather than mapping the keys, which has two effects: labels keep the fixed
 * order of the list, and a key without an option is skipped instead of showing as undefined. For
 * example, keys of [null] give an empty string, which is falsy and lets the caller's default
 * caption through.
 */
const selectedLabels = (options: { key: string; label: string }[], keys: (string | null)[]) =>
  options
    .filter(({ key }) => keys.includes(key))
    .map(({ label }) => label)
    .join(', ');

/** Optional details that few events need. */
export function OptionalDetails({ post }: { post: PostEventForm }) {
  // The contacts row passes two fields to isFilled in one call, while the text fields inside it
  // ask about their own field only.
  const { form, set, isFilled } = post;
  // Every caption uses || rather than ??, because an empty string must also lead to the hint. The
  // contact caption trims both values, drops empty ones and joins the rest, so a phone and an
  // email read "phone, email" and a lone email stands without a comma. The character limits are
  // looked up per stored field, so phone and email can differ.
  return (
    <>
      <CollapsibleRow
        title="Power during load-shedding"
        icon="zap"
        caption={
          selectedLabels(POWER_BACKUP_OPTIONS, [form.powerBackup]) || 'Grid, generator, solar or inverter'
        }
        valid={isFilled('powerBackup')}
      >
        <ChipRow
          wrap
          mode="toggle"
          label="Power during load-shedding"
          options={POWER_BACKUP_OPTIONS}
          value={form.powerBackup}
          onChange={(powerBackup) => set({ powerBackup })}
        />
      </CollapsibleRow>
      <CollapsibleRow
        title="Good to know"
        icon="info"
        caption={selectedLabels(EVENT_TAG_OPTIONS, form.eventTags) || 'Accessibility · safety · vibe'}
        valid={isFilled('eventTags')}
      >
        <ChipRow
          wrap
          mode="many"
          label="Good to know"
          options={EVENT_TAG_OPTIONS}
          value={form.eventTags}
          onChange={(eventTags) => set({ eventTags })}
        />
      </CollapsibleRow>
      <CollapsibleRow
        title="Secret headliner (optional)"
        icon="eye-off"
        caption={form.secretAct.trim() || 'Hidden until enough people are going'}
        valid={isFilled('secretAct')}
      >
        <SecretActFields form={form} set={set} />
      </CollapsibleRow>
      <CollapsibleRow
        title="Contacts"
        icon="phone"
        caption={
          [form.contactPhone, form.contactEmail]
            .map((contact) => contact.trim())
            .filter(Boolean)
            .join(', ') || 'Everybody sees them on its page'
        }
        valid={isFilled('contactPhone', 'contactEmail')}
      >
        <TextField
          label="Contact Number (Optional)"
          placeholder="e.g. +27 82 555 0123"
          valid={isFilled('contactPhone')}
          value={form.contactPhone}
          onChangeText={(contactPhone) => set({ contactPhone })}
          characterLimit={MAX_LENGTHS['events.contact_phone']}
          inputMode="tel"
          autoComplete="tel"
        />
        <TextField
          label="Contact Email (Optional)"
          placeholder="e.g. hello@yourvenue.co.za"
          valid={isFilled('contactEmail')}
          value={form.contactEmail}
          onChangeText={(contactEmail) => set({ contactEmail })}
          characterLimit={MAX_LENGTHS['events.contact_email']}
          inputMode="email"
          autoCapitalize="none"
          autoComplete="email"
        />
      </CollapsibleRow>
    </>
  );
}
