/*
 * Shows four folding rows of optional event details: backup power, tags, a secret act and
 * contacts. Each row's caption sums up what the form holds, so the host can read it without
 * unfolding, and falls back to a hint when there is nothing. Edits go straight to the shared form
 * through set, and the captions and valid marks follow from the next render.
 */
import { MOST } from '../core/text/limits';
import { EVENT_TAGS } from '../data/events/eventTags';
import { POWER_BACKUP_LABELS } from '../eventkit/powerBackup';
import { ChipRow } from '../ui/ChipRow';
import { TextField } from '../ui/TextField';
import { FoldRow } from './FoldRow';
import { SecretAct } from './SecretAct';
import type { PostEvent } from './usePostEvent';

/**
 * The chips appear in the order of the entries in POWER_BACKUP_LABELS, and the entry's key is what
 * the form stores.
 */
const POWER = Object.entries(POWER_BACKUP_LABELS).map(([key, { label, icon }]) => ({ key, label, icon }));
/**
 * The emoji becomes part of the label, so it also shows up in the caption that chosen builds.
 */
const GOOD_TO_KNOW = EVENT_TAGS.map(({ key, label, emoji, color }) => ({
  key: key as string,
  label: `${emoji} ${label}`,
  color,
}));

/**
 * Joins the labels of the selected options for a caption. The result follows the order of the
 * options, not the order of selection: keys picked as third then first still read first, third. A
 * null key matches no option, so an unset power choice gives an empty string and the caller's hint
 * takes over.
 */
const chosen = (options: { key: string; label: string }[], keys: (string | null)[]) =>
  options
    .filter(({ key }) => keys.includes(key))
    .map(({ label }) => label)
    .join(', ');

/** What helps some guests, and few hosts have to say. */
export function MoreDetails({ post }: { post: PostEvent }) {
  // isFilled accepts several fields at once, as the contacts row uses it for phone and email
  // together.
  const { form, set, isFilled } = post;
  // Captions trim their text, but the form keeps what was typed. For the contacts, a phone of only
  // spaces is dropped before joining, so the caption is the email alone without a leading comma,
  // and with both blank it is the hint. Power takes a single key or null, while tags take an
  // array, which is why one row toggles and the other allows many.
  return (
    <>
      <FoldRow
        title="Power during load-shedding"
        icon="zap"
        caption={chosen(POWER, [form.powerBackup]) || 'Grid, generator, solar or inverter'}
        valid={isFilled('powerBackup')}
      >
        <ChipRow
          wrap
          mode="toggle"
          label="Power during load-shedding"
          options={POWER}
          value={form.powerBackup}
          onChange={(powerBackup) => set({ powerBackup })}
        />
      </FoldRow>
      <FoldRow
        title="Good to know"
        icon="info"
        caption={chosen(GOOD_TO_KNOW, form.eventTags) || 'Accessibility · safety · vibe'}
        valid={isFilled('eventTags')}
      >
        <ChipRow
          wrap
          mode="many"
          label="Good to know"
          options={GOOD_TO_KNOW}
          value={form.eventTags}
          onChange={(eventTags) => set({ eventTags })}
        />
      </FoldRow>
      <FoldRow
        title="Secret headliner (optional)"
        icon="eye-off"
        caption={form.secretAct.trim() || 'Hidden until enough people are going'}
        valid={isFilled('secretAct')}
      >
        <SecretAct form={form} set={set} />
      </FoldRow>
      <FoldRow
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
          most={MOST['events.contact_phone']}
          inputMode="tel"
          autoComplete="tel"
        />
        <TextField
          label="Contact Email (Optional)"
          placeholder="e.g. hello@yourvenue.co.za"
          valid={isFilled('contactEmail')}
          value={form.contactEmail}
          onChangeText={(contactEmail) => set({ contactEmail })}
          most={MOST['events.contact_email']}
          inputMode="email"
          autoCapitalize="none"
          autoComplete="email"
        />
      </FoldRow>
    </>
  );
}
