import { MOST } from '../core/text/limits';
import { linkFault } from '../core/text/linkFault';
import type { FaultInView } from '../ui/form/useFaultInView';
import { TextField } from '../ui/TextField';
import { AgeRange } from './AgeRange';
import { AudiencePanel } from './AudiencePanel';
import type { Field } from './checks';
import { EventSummary } from './EventSummary';
import { TicketPrices } from './TicketPrices';
import type { PostEvent } from './usePostEvent';

/** Who may come, what it costs, and how it all looks together. */
export function TicketsStep({ post, faults }: { post: PostEvent; faults: FaultInView<Field> }) {
  const { form, set, isFilled } = post;
  return (
    <>
      <TextField
        ref={faults.keep.ticketUrl}
        label="Ticket / RSVP Link"
        placeholder="https://www.quicket.co.za/events/..."
        valid={!linkFault(form.ticketUrl) && isFilled('ticketUrl')}
        value={form.ticketUrl}
        onChangeText={(ticketUrl) => set({ ticketUrl })}
        most={MOST['events.ticket_url']}
        inputMode="url"
        autoCapitalize="none"
        autoCorrect={false}
      />
      <AgeRange valid={isFilled('ageMin', 'ageMax')} ageMin={form.ageMin} ageMax={form.ageMax} set={set} />
      <AudiencePanel form={form} set={set} />
      <TicketPrices form={form} set={set} isFilled={isFilled} keep={faults.keep.price} />
      <TextField
        ref={faults.keep.capacity}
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
