import { MOST } from '../core/text/limits';
import { TickRow } from '../ui/form/TickRow';
import type { FaultInView } from '../ui/form/useFaultInView';
import { TextField } from '../ui/TextField';
import type { Field } from './checks';
import { MoreDetails } from './MoreDetails';
import { PasteBox } from './PasteBox';
import { RecurrenceFields } from './RecurrenceFields';
import { TourFields } from './tour/TourFields';
import type { PostEvent } from './usePostEvent';
import { VenueFields } from './VenueFields';
import { WhenFields } from './WhenFields';

/** What it is, where and when. */
export function DetailsStep({ post, faults }: { post: PostEvent; faults: FaultInView<Field> }) {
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
      <MoreDetails post={post} />
      <TourFields form={form} set={set} keep={faults.keep.stops} />
      {!form.isTour && <RecurrenceFields form={form} set={set} />}
    </>
  );
}
