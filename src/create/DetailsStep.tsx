import { MOST } from '../core/text/limits';
import { EVENT_TAGS } from '../data/events/eventTags';
import { ChipRow } from '../ui/ChipRow';
import { TextField } from '../ui/TextField';
import { Group } from './Group';
import { PasteBox } from './PasteBox';
import { RecurrenceFields } from './RecurrenceFields';
import { SecretAct } from './SecretAct';
import { TickRow } from './TickRow';
import type { FaultInView } from './useFaultInView';
import type { PostEvent } from './usePostEvent';
import { VenueFields } from './VenueFields';
import { WhenFields } from './WhenFields';

const POWER = [
  { key: 'grid', label: 'Grid only', icon: 'zap-off' },
  { key: 'generator', label: 'Generator', icon: 'zap' },
  { key: 'solar', label: 'Solar', icon: 'sun' },
  { key: 'ups', label: 'UPS / Inverter', icon: 'battery-charging' },
];
const GOOD_TO_KNOW = EVENT_TAGS.map(({ key, label, emoji, color }) => ({
  key: key as string,
  label: `${emoji} ${label}`,
  color,
}));

/** What it is, where and when. */
export function DetailsStep({ post, faults }: { post: PostEvent; faults: FaultInView }) {
  const { form, set, errorText, isFilled } = post;
  const { posterMode } = form;
  const isMissing = (text: string) => !!errorText && !text.trim();
  return (
    <>
      <PasteBox post={post} />
      <TextField
        ref={faults.keep.title}
        label="Event Title *"
        valid={isFilled('title')}
        placeholder="Give your event a name..."
        value={form.title}
        onChangeText={(title) => set({ title })}
        most={MOST['events.title']}
        fault={isMissing(form.title)}
        returnKeyType="next"
        submitBehavior="submit"
        onSubmitEditing={() => faults.focus('description')}
      />
      <TickRow
        title="My poster already has the details"
        caption="Skip the typing — just upload your flyer. We'll show it full-size."
        icon="image"
        value={posterMode}
        onChange={(on) => set({ posterMode: on })}
      />
      <TextField
        ref={faults.keep.description}
        label={posterMode ? "What's the vibe? (optional)" : "What's the vibe? *"}
        placeholder={
          posterMode
            ? 'Optional — the poster covers it, but you can add a line...'
            : 'Describe your event — make it sound elite...'
        }
        valid={isFilled('description')}
        value={form.description}
        onChangeText={(description) => set({ description })}
        multiline
        numberOfLines={4}
        most={MOST['events.description']}
        counter
        fault={!posterMode && isMissing(form.description)}
      />
      <WhenFields post={post} keep={faults.keep.date} />
      <VenueFields
        post={post}
        keep={faults.keep.address}
        isMissing={!posterMode && isMissing(form.address)}
      />
      <Group label="Power during load-shedding" valid={isFilled('powerBackup')}>
        <ChipRow
          wrap
          soft
          mode="toggle"
          label="Power during load-shedding"
          options={POWER}
          value={form.powerBackup}
          onChange={(powerBackup) => set({ powerBackup })}
        />
      </Group>
      <Group label="Good to know (accessibility · safety · vibe)" valid={isFilled('eventTags')}>
        <ChipRow
          wrap
          mode="many"
          label="Good to know"
          options={GOOD_TO_KNOW}
          value={form.eventTags}
          onChange={(eventTags) => set({ eventTags })}
        />
      </Group>
      <SecretAct form={form} set={set} valid={isFilled('secretAct')} />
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
      <RecurrenceFields form={form} set={set} />
    </>
  );
}
