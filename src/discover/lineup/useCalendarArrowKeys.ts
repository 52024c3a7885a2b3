import { useId } from 'react';

/** Phones have no arrow keys. Returns the id of the element that contains the days. */
export const useCalendarArrowKeys = (_selected: string, _onSelect: (day: string) => void) => useId();
