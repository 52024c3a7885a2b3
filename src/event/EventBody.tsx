/*
 * Lays out the part of the event page that goes below or beside the picture. EventBody picks one
 * of two layouts: a closed event gets the short SuspendedEventBody, others get the headline, the
 * main facts, the attendance panel and the tabs. The sections read the same page object, and slot
 * rows take their props from its section field. infoSectionsOf builds the contents for "Info" as a
 * keyed object, which EventTabs receives along with the distance at which to mount them.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SecurityService } from '../core/backend/security';
import { RevealOrderContext } from '../core/hooks/revealOrder';
import { replaceStaticShell } from '../core/staticShell';
import { SEE_POSTER } from '../eventkit/eventText';
import { parseMatchCard } from '../eventkit/matchCard/parseMatchCard';
import { SlotRows } from '../shell/SlotRows';
import { openReport, openScreen, openSignIn } from '../shell/screens';
import { GUTTER, ROW_GAP, SPACING, useColors } from '../theme';
import { Button } from '../ui/Button';
import { ListRow } from '../ui/ListRow';
import { MountNearViewport } from '../ui/MountNearViewport';
import { RevealInOrder } from '../ui/RevealInOrder';
import { Text } from '../ui/Text';
import { AttendancePanel } from './attendance/AttendancePanel';
import { GoingSheet } from './GoingSheet';
import { affiliateUrl } from './partners';
import { NextStepButton, RsvpButton, ScanTicketsButton } from './rsvp/NextStepButton';
import { EndedEventRow } from './sections/EndedEventRow';
import { EventDescription } from './sections/EventDescription';
import { EventFactRows, SuspendedEventFacts } from './sections/EventFactRows';
import { EventHeadline } from './sections/EventHeadline';
import { EventLocationRow } from './sections/EventLocationRow';
import { EventTabs } from './sections/EventTabs';
import { EventTimeRow } from './sections/EventTimeRow';
import { ExchangeRateCredit } from './sections/ExchangeRateCredit';
import { Hashtags } from './sections/Hashtags';
import { MediaPreview } from './sections/MediaPreview';
import { OrganiserRow } from './sections/OrganiserRow';
import { RsvpCard } from './sections/RsvpCard';
import { SecretHeadliner } from './sections/SecretHeadliner';
import { TicketOptions } from './sections/TicketOptions';
import { VisitActions } from './sections/VisitActions';
import type { EventPageProps } from './useEventPage';

/**
 * Gap between the blocks of a suspended event, used by both its container and its slot rows. The
 * normal page uses ROW_GAP.
 */
const SECTION_GAP = SPACING.lg;
/**
 * Distance below the viewport at which sections under "Info" mount after the first scroll or focus. Before
 * that, unloaded sections have no height and would all mount at once.
 */
const PRELOAD_DISTANCE = 600;

/**
 * EventScreen passes onChat just for the two-pane layout, since on phones the body shows no chat
 * button.
 */
interface EventBodyProps extends EventPageProps {
  /** Two-pane layout: the text is beside the picture. */
  isTwoPane: boolean;
  /**
   * Comes from the screen's isScrolled state. If it turns false again, the mount distance falls
   * back to 0 unless focus has been inside the page.
   */
  hasScrolled: boolean;
  /** Opens the event chat. Undefined if the page body shows no chat button. */
  onChat?: () => void;
}

/** Renders the event page: the main facts first, then tabs with all other sections. */
export function EventBody({ page, isTwoPane, hasScrolled, onChat }: EventBodyProps) {
  // GoingSheet is mounted only while this is true, so closing it discards the list it has read.
  const [isGuestListOpen, setGuestListOpen] = useState(false);
  // Keyboard users can reach sections without scrolling, so focus also raises the mount distance
  // from 0 to 600. It is never reset, so the distance stays at 600 when focus leaves.
  const [isFocusInside, setFocusInside] = useState(false);
  const { section, isOver } = page;
  // React expects an effect to return nothing or a cleanup function, so void drops the call's
  // result. The effect runs once after mounting and, being above the early return, also for a
  // suspended event.
  useEffect(() => void replaceStaticShell(), []);
  // Keep this return below the hooks: if the event becomes closed while the page is open, React
  // still needs the same hooks in the same order.
  if (page.isClosed) return <SuspendedEventBody page={page} isTwoPane={isTwoPane} />;
  // Built once and placed in one of two spots: above the eventTop slot in the two-pane layout,
  // below it on phones.
  const headline = <EventHeadline page={page} isTwoPane={isTwoPane} />;
  const attendancePanel = <AttendancePanel page={page} onOpenGuests={() => setGuestListOpen(true)} />;
  // The scan button is needed here only in the two-pane layout, because on phones EventScreen
  // shows its action bar whenever isScanning is set. Styles written with isTwoPane become false on
  // phones, which React Native ignores, so time and place stack there instead of sharing a row.
  return (
    <RevealInOrder onFocus={() => setFocusInside(true)} style={styles.body}>
      {isTwoPane && headline}
      <SlotRows host="eventTop" sectionProps={section} gap={ROW_GAP} />
      {!isTwoPane && headline}
      {/* The height of these sections is known, so the sections below don't wait for them. */}
      <RevealOrderContext value={null}>
        <SlotRows host="eventHost" sectionProps={section} gap={ROW_GAP} />
      </RevealOrderContext>
      {isTwoPane && page.isScanning && !page.canAnswer && <ScanTicketsButton page={page} />}
      {isOver ? (
        <EndedEventRow page={page} />
      ) : (
        <View style={styles.facts}>
          <OrganiserRow page={page} />
          {/* Phones show the RSVP in the bar at the bottom instead. */}
          {isTwoPane && <RsvpCard page={page} />}
          <View style={isTwoPane && styles.columns}>
            <View style={isTwoPane && styles.column}>
              <EventTimeRow page={page} isNarrow={isTwoPane} />
            </View>
            <View style={isTwoPane && styles.column}>
              <EventLocationRow page={page} />
            </View>
          </View>
          <VisitActions page={page} onChat={onChat} />
        </View>
      )}
      {isOver && <SlotRows host="eventRecap" sectionProps={section} gap={ROW_GAP} />}
      {attendancePanel}
      {!isOver && <EventFactRows page={page} />}
      <EventTabs
        page={page}
        infoSections={infoSectionsOf(page, isTwoPane, onChat)}
        mountDistance={hasScrolled || isFocusInside ? PRELOAD_DISTANCE : 0}
      >
        <ReportButton page={page} />
      </EventTabs>
      {isGuestListOpen && <GoingSheet event={page.event} onClose={() => setGuestListOpen(false)} />}
    </RevealInOrder>
  );
}

/** Shows a suspended event with only the details that are on a ticket. */
function SuspendedEventBody({ page, isTwoPane }: EventPageProps & { isTwoPane: boolean }) {
  // The closed style comes after body, so its larger or smaller gap replaces ROW_GAP. Ticket
  // holders get their buttons here only in the two-pane layout; on phones the screen's action bar
  // serves them. If they can touch down, the RSVP button becomes secondary, so that NextStepButton
  // stands out.
  return (
    <View style={[styles.body, styles.closed]}>
      <EventHeadline page={page} isTwoPane={isTwoPane} />
      <SuspendedEventFacts page={page} />
      {isTwoPane && page.holdsTicket && (
        <>
          <RsvpButton page={page} kind={page.canTouchDown ? 'secondary' : undefined} />
          {page.canTouchDown && <NextStepButton page={page} />}
        </>
      )}
      <SlotRows host="suspendedEvent" sectionProps={page.section} gap={SECTION_GAP} />
    </View>
  );
}

/** Returns the page's own sections under "Info". `src/app/eventPage.ts` defines their order. */
function infoSectionsOf(page: EventPageProps['page'], isTwoPane: boolean, onChat?: () => void) {
  const { event, isOver, isCancelled } = page;
  const { description, competition_id, ticket_url, poster_mode } = event;
  // The SEE_POSTER description is a placeholder and counts as no text. An event with that
  // description and two tags still gets a text section, but with the hashtags alone.
  const hasText = !!description && description !== SEE_POSTER.description;
  // Hide the preview if the hero already shows the whole picture.
  const hasPreview = parseMatchCard(event.match_card) || (!isTwoPane && !poster_mode);
  // A section that doesn't apply has a falsy value, but its key stays. The host and facts entries
  // repeat rows that EventBody shows above the tabs only while the event isn't over. The
  // commission note depends on comparing links: it appears only if affiliateUrl returns something
  // other than the original ticket link.
  return {
    host: (
      <View style={styles.facts}>
        <OrganiserRow page={page} />
        <VisitActions page={page} onChat={onChat} />
      </View>
    ),
    text: (hasText || !!event.tags?.length) && (
      <View style={styles.text}>
        {hasText && <EventDescription text={description} />}
        <Hashtags page={page} />
      </View>
    ),
    facts: <EventFactRows page={page} />,
    tickets: (
      <>
        <TicketOptions page={page} />
        <ExchangeRateCredit page={page} />
      </>
    ),
    headliner: <SecretHeadliner page={page} />,
    governance: !!competition_id && (
      <ListRow
        icon="users"
        title="Tournament Governance"
        caption="Vote for who controls results, the log & more"
        onPress={() => openScreen('governance', { competitionId: competition_id })}
      />
    ),
    passes: !!ticket_url && !isOver && !isCancelled && (
      <>
        <Button
          wide
          icon="external-link"
          label="Get Passes"
          onPress={() => void SecurityService.safeOpenURL(affiliateUrl(ticket_url))}
        />
        {affiliateUrl(ticket_url) !== ticket_url && (
          <Text variant="caption" center>
            The seller may pay us a commission.
          </Text>
        )}
      </>
    ),
    preview: hasPreview && (
      <MountNearViewport margin={0}>
        <MediaPreview page={page} />
      </MountNearViewport>
    ),
  };
}

function ReportButton({ page: { event, userId } }: EventPageProps) {
  const colors = useColors();
  // Reporting needs an account, so a signed-out user is sent to sign in instead. The report form
  // doesn't open by itself afterwards from here.
  return (
    <Button
      kind="ghost"
      icon="flag"
      label="Report Yolv"
      color={colors.muted}
      onPress={() => void (userId ? openReport('event', event.id) : openSignIn())}
    />
  );
}

/**
 * minWidth 0 lets a column become narrower than its content, so a long address can't push the two
 * equal columns out of balance.
 */
const styles = StyleSheet.create({
  body: { paddingHorizontal: GUTTER, gap: ROW_GAP },
  closed: { paddingTop: SPACING.xs, gap: SECTION_GAP },
  facts: { gap: SPACING.sm },
  columns: { flexDirection: 'row', gap: GUTTER },
  column: { flex: 1, minWidth: 0 },
  text: { gap: ROW_GAP },
});
