/** Width of the crew's people beside its events. */
export const CREW_PEOPLE_WIDTH = 360;
