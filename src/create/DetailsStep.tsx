import { MAX_LENGTHS } from '../core/text/limits';
import { CheckboxRow } from '../ui/form/CheckboxRow';
import type { ProblemScroller } from '../ui/form/useScrollToProblem';
import { TextField } from '../ui/TextField';
import { DateTimeFields } from './DateTimeFields';
import { OptionalDetails } from './OptionalDetails';
import { PasteAnnouncementBox } from './PasteAnnouncementBox';
import type { Field } from './postProblems';
import { RecurrenceFields } from './RecurrenceFields';
import { TourFields } from './tour/TourFields';
import type { PostEventForm } from './usePostEvent';
import { VenueFields } from './VenueFields';

/** First step: title, description, venue and date. */
export function DetailsStep({
  post,
  problemScroller,
}: {
  post: PostEventForm;
  problemScroller: ProblemScroller<Field>;
}) {
  const { form, set, errorText, isFilled } = post;
  const { posterMode } = form;
  const isMissing = (text: string) => !!errorText && !text.trim();
  return (
    <>
      <PasteAnnouncementBox post={post} />
      <TextField
        ref={problemScroller.keep.title}
        label="Event Title *"
        valid={isFilled('title')}
        placeholder="Give your event a name..."
        value={form.title}
        onChangeText={(title) => set({ title })}
        characterLimit={MAX_LENGTHS['events.title']}
        hasError={isMissing(form.title)}
        returnKeyType="next"
        submitBehavior="submit"
        onSubmitEditing={() => problemScroller.focus('description')}
      />
      <CheckboxRow
        title="My poster already has the details"
        caption="Skip the typing — just upload your flyer. We'll show it full-size."
        icon="image"
        value={posterMode}
        onChange={(isOn) => set({ posterMode: isOn })}
      />
      <TextField
        ref={problemScroller.keep.description}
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
        characterLimit={MAX_LENGTHS['events.description']}
        counter
        hasError={!posterMode && isMissing(form.description)}
      />
      <DateTimeFields post={post} problemRef={problemScroller.keep.date} />
      <VenueFields
        post={post}
        problemRef={problemScroller.keep.address}
        isMissing={!posterMode && isMissing(form.address)}
      />
      <OptionalDetails post={post} />
      <TourFields form={form} set={set} problemRef={problemScroller.keep.stops} />
      {!form.isTour && <RecurrenceFields form={form} set={set} />}
    </>
  );
}
