import { View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { Event } from '../../data/records';
import { EventBody } from '../../event/EventBody';
import { Hero } from '../../event/Hero';
import { HeroButtons } from '../../event/HeroButtons';
import { pageLayout } from '../../event/pageLayout';
import { AnswerBar } from '../../event/rsvp/AnswerBar';
import { useEventPage } from '../../event/useEventPage';
import { useRoles } from '../../theme';
import { ColumnWidth } from '../../ui/Column';
import { useWindow } from '../../ui/useWindow';
import { Around } from './Around';

const nothing = () => {};

/** The label of the way out. */
export const CLOSE = 'Close event details';

/** The part that scrolls. */
export const SCROLLER = 'opening-event';

/** An event's page in a narrow window as it stands before anything on it works. */
export function OpeningEvent({ userId, event }: { userId: string | null; event: Event }) {
  return (
    <Around userId={userId}>
      <Page event={event} />
    </Around>
  );
}

function Page({ event: given }: { event: Event }) {
  const roles = useRoles();
  const window = useWindow();
  const { top } = useSafeAreaInsets();
  const page = useEventPage(given);
  const { hero, column } = pageLayout(window.width, window.height, page.event.poster_mode);
  return (
    <View
      role="dialog"
      aria-label={`Event details: ${page.event.title}`}
      style={{ flex: 1, backgroundColor: roles.background }}
    >
      <HeroButtons page={page} top={top} onClose={nothing} />
      <View id={SCROLLER} style={{ flex: 1, overflowY: 'auto' } as ViewStyle}>
        <Hero page={page} {...hero} isBeside={false} />
        <ColumnWidth value={column}>
          <EventBody page={page} isBeside={false} isRead={false} />
        </ColumnWidth>
      </View>
      {page.canAnswer && <AnswerBar page={page} />}
    </View>
  );
}
