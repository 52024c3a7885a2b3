/**
 * Width of the chats header while the crew feed is split.
 */
export const CREW_PEOPLE_WIDTH = 360;
