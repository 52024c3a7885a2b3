import { MAX_LENGTHS } from '../core/text/limits';
import { linkProblem } from '../core/text/linkProblem';
import type { ProblemScroller } from '../ui/form/useScrollToProblem';
import { TextField } from '../ui/TextField';
import { AgeRangeFields } from './AgeRangeFields';
import { AudiencePanel } from './AudiencePanel';
import { EventSummary } from './EventSummary';
import type { Field } from './postProblems';
import { TicketPriceFields } from './TicketPriceFields';
import type { PostEventForm } from './usePostEvent';

/** Third step: audience, tickets and summary. */
export function TicketsStep({
  post,
  problemScroller,
}: {
  post: PostEventForm;
  problemScroller: ProblemScroller<Field>;
}) {
  const { form, set, isFilled } = post;
  return (
    <>
      <TextField
        ref={problemScroller.keep.ticketUrl}
        label="Ticket / RSVP Link"
        placeholder="https://www.quicket.co.za/events/..."
        valid={!linkProblem(form.ticketUrl) && isFilled('ticketUrl')}
        value={form.ticketUrl}
        onChangeText={(ticketUrl) => set({ ticketUrl })}
        characterLimit={MAX_LENGTHS['events.ticket_url']}
        inputMode="url"
        autoCapitalize="none"
        autoCorrect={false}
      />
      <AgeRangeFields
        valid={isFilled('ageMin', 'ageMax')}
        ageMin={form.ageMin}
        ageMax={form.ageMax}
        set={set}
      />
      <AudiencePanel form={form} set={set} />
      <TicketPriceFields form={form} set={set} isFilled={isFilled} problemRef={problemScroller.keep.price} />
      <TextField
        ref={problemScroller.keep.capacity}
        label="Capacity"
        placeholder="Max guests"
        inputMode="numeric"
        maxLength={9}
        valid={isFilled('capacity')}
        value={form.capacity}
        onChangeText={(capacity) => set({ capacity: capacity.replace(/\D/g, '') })}
      />
      <EventSummary form={form} />
    </>
  );
}
