import { View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { Event } from '../../data/records';
import { EventBody } from '../../event/EventBody';
import { EventHero } from '../../event/EventHero';
import { eventPageLayout } from '../../event/eventPageLayout';
import { HeroButtons } from '../../event/HeroButtons';
import { RsvpBar } from '../../event/rsvp/RsvpBar';
import { useEventPage } from '../../event/useEventPage';
import { useColors } from '../../theme';
import { ColumnWidthContext } from '../../ui/Column';
import { useWindow } from '../../ui/useWindow';
import { StaticProviders } from './StaticProviders';

const noop = () => {};

export const CLOSE_LABEL = 'Close event details';

export const SCROLLER_ID = 'opening-event';

/** Renders the event page for narrow windows as static HTML, before the app runs. */
export function StaticEventPage({ userId, event }: { userId: string | null; event: Event }) {
  return (
    <StaticProviders userId={userId}>
      <Page event={event} />
    </StaticProviders>
  );
}

function Page({ event: initialEvent }: { event: Event }) {
  const colors = useColors();
  const window = useWindow();
  const { top } = useSafeAreaInsets();
  const page = useEventPage(initialEvent);
  const { hero, column } = eventPageLayout(window.width, window.height, page.event.poster_mode);
  return (
    <View
      role="dialog"
      aria-label={`Event details: ${page.event.title}`}
      style={{ flex: 1, backgroundColor: colors.background }}
    >
      <HeroButtons page={page} top={top} onClose={noop} />
      <View id={SCROLLER_ID} style={{ flex: 1, overflowY: 'auto' } as ViewStyle}>
        <EventHero page={page} {...hero} isTwoPane={false} barButtons={1} />
        <ColumnWidthContext value={column}>
          <EventBody page={page} isTwoPane={false} hasScrolled={false} />
        </ColumnWidthContext>
      </View>
      {page.canAnswer && <RsvpBar page={page} />}
    </View>
  );
}
