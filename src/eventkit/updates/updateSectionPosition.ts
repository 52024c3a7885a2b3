import { Dimensions, type ViewInstance } from 'react-native';

const updateSections = new Map<string, ViewInstance>();

/** The section with an event's updates, while it stands on a page. */
export function registerUpdateSection(eventId: string, section: ViewInstance | null) {
  if (section) updateSections.set(eventId, section);
  else updateSections.delete(eventId);
}

/** Where the section stands: scrolled away above, in view, or further down (also while it is not drawn yet). */
export const updateSectionPosition = (eventId: string) =>
  new Promise<'above' | 'inView' | 'below'>((resolve) => {
    const section = updateSections.get(eventId);
    if (!section) return resolve('below');
    section.measureInWindow((_x, y, _width, height) => {
      // In a hidden tab it has no size.
      if (!height) return resolve('below');
      resolve(y < 0 ? 'above' : y < Dimensions.get('window').height ? 'inView' : 'below');
    });
  });
