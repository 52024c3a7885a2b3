import { createSecret } from '../core/text/ids';
import { excessLengthText } from '../core/text/limits';
import { EMPTY_SLOT, type PostForm, type SlotValues } from './postForm';

export const SLOT_FIELDS = [
  { key: 'time', label: 'Time (e.g. 22:00)', maxLength: 10 },
  { key: 'title', label: 'Activity / Set title *', maxLength: 60 },
  { key: 'performer', label: 'Performer / Artist (optional)', maxLength: 60 },
  { key: 'notes', label: 'Notes / details (optional)', maxLength: 100 },
] as const;

export const isSlotComplete = (slot: SlotValues) =>
  !!slot.time.trim() &&
  !!slot.title.trim() &&
  !SLOT_FIELDS.some(({ key, maxLength }) => excessLengthText(slot[key], maxLength));

export type ScheduleValues = Pick<PostForm, 'scheduleItems' | 'slotFormOpen' | 'newSlot'>;

export const UNFINISHED_SLOT_MESSAGE =
  'The new schedule slot is not complete: give it a time and a title, or cancel it.';

/** Returns whether the open slot is incomplete; it would be missing from the event. */
export const hasUnfinishedSlot = ({ slotFormOpen, newSlot }: ScheduleValues) =>
  slotFormOpen && !isSlotComplete(newSlot) && SLOT_FIELDS.some(({ key }) => newSlot[key].trim());

/** Adds the open slot to the programme if it is complete. */
export const addOpenSlot = ({
  scheduleItems,
  slotFormOpen,
  newSlot,
}: ScheduleValues): Partial<ScheduleValues> =>
  slotFormOpen && isSlotComplete(newSlot)
    ? {
        scheduleItems: [...scheduleItems, { ...newSlot, id: createSecret(16) }],
        newSlot: EMPTY_SLOT,
        slotFormOpen: false,
      }
    : {};
