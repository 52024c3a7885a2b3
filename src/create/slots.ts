import { secretText } from '../core/text/ids';
import { tooLong } from '../core/text/limits';
import { EMPTY_SLOT, type PostForm, type Slot } from './form';

export const SLOT_FIELDS = [
  { key: 'time', label: 'Time (e.g. 22:00)', most: 10 },
  { key: 'title', label: 'Activity / Set title *', most: 60 },
  { key: 'performer', label: 'Performer / Artist (optional)', most: 60 },
  { key: 'notes', label: 'Notes / details (optional)', most: 100 },
] as const;

export const isWhole = (slot: Slot) =>
  !!slot.time.trim() && !!slot.title.trim() && !SLOT_FIELDS.some(({ key, most }) => tooLong(slot[key], most));

export type Slots = Pick<PostForm, 'scheduleItems' | 'slotFormOpen' | 'newSlot'>;

export const HALF_TYPED = 'The new schedule slot is not complete: give it a time and a title, or cancel it.';

/** A slot that is being typed and lacks something: left like that, it would be missing from the event. */
export const isHalfTyped = ({ slotFormOpen, newSlot }: Slots) =>
  slotFormOpen && !isWhole(newSlot) && SLOT_FIELDS.some(({ key }) => newSlot[key].trim());

/** Takes the slot that is being typed into the programme, once it is whole. */
export const withOpenSlot = ({ scheduleItems, slotFormOpen, newSlot }: Slots): Partial<Slots> =>
  slotFormOpen && isWhole(newSlot)
    ? {
        scheduleItems: [...scheduleItems, { ...newSlot, id: secretText(16) }],
        newSlot: EMPTY_SLOT,
        slotFormOpen: false,
      }
    : {};
