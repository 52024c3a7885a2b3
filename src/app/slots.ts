import type { SlotTable } from '../shell/slots';

/** The sections that features bring to the screens of others, in the order they stand there. */
export const slots: SlotTable = {};
