import { Dimensions, type ViewInstance } from 'react-native';

const updateSections = new Map<string, ViewInstance>();

/** Registers the view of an event's updates section while it is mounted. */
export function registerUpdateSection(eventId: string, section: ViewInstance | null) {
  if (section) updateSections.set(eventId, section);
  else updateSections.delete(eventId);
}

/** Returns the section's position relative to the viewport. Returns `below` if it isn't mounted yet. */
export const updateSectionPosition = (eventId: string) =>
  new Promise<'above' | 'inView' | 'below'>((resolve) => {
    const section = updateSections.get(eventId);
    if (!section) return resolve('below');
    section.measureInWindow((_x, y, _width, height) => {
      // The section is in a hidden tab.
      if (!height) return resolve('below');
      resolve(y < 0 ? 'above' : y < Dimensions.get('window').height ? 'inView' : 'below');
    });
  });
