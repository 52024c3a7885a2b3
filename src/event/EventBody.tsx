import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SecurityService } from '../core/backend/security';
import { TurnContext } from '../core/hooks/inTurn';
import { takeOver } from '../core/takeOver';
import { SEE_POSTER } from '../eventkit/eventText';
import { parseMatchCard } from '../eventkit/matchCard/parseMatchCard';
import { openDoor, openReport, openSignIn } from '../shell/doors';
import { SlotRows } from '../shell/SlotRows';
import { GUTTER, ROW_GAP, SPACING, useRoles } from '../theme';
import { Button } from '../ui/Button';
import { InTurn } from '../ui/InTurn';
import { ListRow } from '../ui/ListRow';
import { NearView } from '../ui/NearView';
import { Text } from '../ui/Text';
import { GoingSheet } from './GoingSheet';
import { affiliateUrl } from './partners';
import { AnswerStep, NextStep, ScanStep } from './rsvp/NextStep';
import { AnswerCard } from './sections/AnswerCard';
import { Description } from './sections/Description';
import { EndedRow } from './sections/EndedRow';
import { EventTabs } from './sections/EventTabs';
import { ClosedFacts, Facts } from './sections/Facts';
import { Hashtags } from './sections/Hashtags';
import { Headline } from './sections/Headline';
import { OrganiserRow } from './sections/OrganiserRow';
import { Preview } from './sections/Preview';
import { PriceCredit } from './sections/PriceCredit';
import { SecretHeadliner } from './sections/SecretHeadliner';
import { TicketOptions } from './sections/TicketOptions';
import { VisitRow } from './sections/VisitRow';
import { WhenRow } from './sections/WhenRow';
import { WhereRow } from './sections/WhereRow';
import type { OfPage } from './useEventPage';
import { WhoPanel } from './who/WhoPanel';

const GAP = SPACING.lg;
/**
 * Before they have loaded, the sections under "Info" have no height and all stand close under the first view: they
 * mount once the user scrolls. With a keyboard or screen reader they mount early, so that it doesn't pass them by.
 */
const AHEAD = 600;

interface EventBodyProps extends OfPage {
  /** The text stands beside the picture. */
  isBeside: boolean;
  /** The user has scrolled. */
  isRead: boolean;
  /** Where no other button opens the event's chat. */
  onChat?: () => void;
}

/** The page from top to bottom: what to know before going, then the tabs with everything else. */
export function EventBody({ page, isBeside, isRead, onChat }: EventBodyProps) {
  const [isWhoOpen, setWhoOpen] = useState(false);
  const [isReached, setReached] = useState(false);
  const { section, isOver } = page;
  useEffect(() => void takeOver(), []);
  if (page.isClosed) return <ClosedBody page={page} isBeside={isBeside} />;
  const headline = <Headline page={page} isBeside={isBeside} />;
  const who = <WhoPanel page={page} onWho={() => setWhoOpen(true)} />;
  return (
    <InTurn onFocus={() => setReached(true)} style={[styles.body, !isBeside && styles.below]}>
      {isBeside && headline}
      <SlotRows host="eventTop" given={section} gap={ROW_GAP} />
      {!isBeside && headline}
      {/* Its height is known: what stands below doesn't wait until it has loaded. */}
      <TurnContext value={null}>
        <SlotRows host="eventHost" given={section} gap={ROW_GAP} />
      </TurnContext>
      {isBeside && page.isScanning && !page.canAnswer && <ScanStep page={page} />}
      {isOver ? (
        <EndedRow page={page} />
      ) : (
        <View style={styles.facts}>
          <OrganiserRow page={page} />
          {/* On phones the answer stands at the foot of the page. */}
          {isBeside && <AnswerCard page={page} />}
          <View style={isBeside && styles.columns}>
            <View style={isBeside && styles.column}>
              <WhenRow page={page} isNarrow={isBeside} />
            </View>
            <View style={isBeside && styles.column}>
              <WhereRow page={page} />
            </View>
          </View>
          <VisitRow page={page} onChat={onChat} />
        </View>
      )}
      {isOver && <SlotRows host="eventRecap" given={section} gap={ROW_GAP} />}
      {who}
      {!isOver && <Facts page={page} />}
      <EventTabs
        page={page}
        own={ownSections(page, isBeside, onChat)}
        ahead={isRead || isReached ? AHEAD : 0}
      >
        <ReportButton page={page} />
      </EventTabs>
      {isWhoOpen && <GoingSheet event={page.event} onClose={() => setWhoOpen(false)} />}
    </InTurn>
  );
}

/** An event that is held back shows its guests no more than their ticket does. */
function ClosedBody({ page, isBeside }: OfPage & { isBeside: boolean }) {
  return (
    <View style={[styles.body, styles.closed]}>
      <Headline page={page} isBeside={isBeside} />
      <ClosedFacts page={page} />
      {isBeside && page.holdsTicket && (
        <>
          <AnswerStep page={page} kind={page.isLanding ? 'secondary' : undefined} />
          {page.isLanding && <NextStep page={page} />}
        </>
      )}
      <SlotRows host="eventHeld" given={page.section} gap={GAP} />
    </View>
  );
}

/** The page's own sections under "Info"; `src/app/eventPage.ts` has their order. */
function ownSections(page: OfPage['page'], isBeside: boolean, onChat?: () => void) {
  const { event, isOver, isCancelled } = page;
  const { description, competition_id, ticket_url, poster_mode } = event;
  const hasText = !!description && description !== SEE_POSTER.description;
  // Wide windows show the pictures beside the text, and posters stand whole above it, unless a match card is there.
  const hasPreview = parseMatchCard(event.match_card) || (!isBeside && !poster_mode);
  return {
    host: (
      <View style={styles.facts}>
        <OrganiserRow page={page} />
        <VisitRow page={page} onChat={onChat} />
      </View>
    ),
    text: (hasText || !!event.tags?.length) && (
      <View style={styles.text}>
        {hasText && <Description text={description} />}
        <Hashtags page={page} />
      </View>
    ),
    facts: <Facts page={page} />,
    tickets: (
      <>
        <TicketOptions page={page} />
        <PriceCredit page={page} />
      </>
    ),
    headliner: <SecretHeadliner page={page} />,
    governance: !!competition_id && (
      <ListRow
        icon="users"
        title="Tournament Governance"
        caption="Vote for who controls results, the log & more"
        onPress={() => openDoor('governance', { competitionId: competition_id })}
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
      <NearView ahead={0}>
        <Preview page={page} />
      </NearView>
    ),
  };
}

function ReportButton({ page: { event, userId } }: OfPage) {
  const roles = useRoles();
  return (
    <Button
      kind="ghost"
      icon="flag"
      label="Report Yolv"
      color={roles.muted}
      onPress={() => void (userId ? openReport('event', event.id) : openSignIn())}
    />
  );
}

const styles = StyleSheet.create({
  body: { paddingHorizontal: GUTTER, gap: ROW_GAP },
  // The page's round corners above it are empty.
  below: { marginTop: -6 },
  closed: { paddingTop: SPACING.xs, gap: GAP },
  facts: { gap: SPACING.sm },
  columns: { flexDirection: 'row', gap: GUTTER },
  column: { flex: 1, minWidth: 0 },
  text: { gap: ROW_GAP },
});
