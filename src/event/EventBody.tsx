import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SecurityService } from '../core/backend/security';
import { takeOver } from '../core/takeOver';
import { parseMatchCard } from '../eventkit/matchCard/parseMatchCard';
import { hasDoor, openDoor, openReport, openSignIn } from '../shell/doors';
import { SlotRows } from '../shell/SlotRows';
import { GUTTER, SPACING, useRoles } from '../theme';
import { Button } from '../ui/Button';
import { InTurn, Turn } from '../ui/InTurn';
import { ListRow } from '../ui/ListRow';
import { NearView } from '../ui/NearView';
import { GoingSheet } from './GoingSheet';
import { affiliateUrl } from './partners';
import { AnswerStep, NextStep } from './rsvp/NextStep';
import { AnswerCard } from './sections/AnswerCard';
import { GuestList } from './sections/GuestList';
import { Hashtags } from './sections/Hashtags';
import { Headline } from './sections/Headline';
import { OrganiserRow } from './sections/OrganiserRow';
import { Preview } from './sections/Preview';
import { PriceCredit } from './sections/PriceCredit';
import { SecretHeadliner } from './sections/SecretHeadliner';
import { TicketOptions } from './sections/TicketOptions';
import { VisitRow } from './sections/VisitRow';
import type { OfPage } from './useEventPage';
import { WhoPanel } from './who/WhoPanel';

const GAP = SPACING.lg;
/**
 * Before they have loaded, the lower sections have no height and stand close under the first view: they wait until
 * somebody reads on. Then they come early, for whoever walks by keys or hears the page would pass them by.
 */
const AHEAD = 600;

/** The page from top to bottom: its own sections, and between them those that other features bring. */
export function EventBody({ page, isBeside, isRead }: OfPage & { isBeside: boolean; isRead: boolean }) {
  const roles = useRoles();
  const [isWhoOpen, setWhoOpen] = useState(false);
  const [isReached, setReached] = useState(false);
  const { event, userId, section, hasStarted, isOver, isCancelled } = page;
  const { competition_id, ticket_url } = event;
  useEffect(() => void takeOver(), []);
  const ahead = isRead || isReached ? AHEAD : 0;
  // Afterwards the recap leads.
  const who = (
    <>
      <WhoPanel page={page} onWho={() => setWhoOpen(true)} />
      <VisitRow page={page} />
    </>
  );
  if (page.isClosed)
    return (
      <View style={styles.body}>
        <Headline page={page} />
        {isBeside && page.holdsTicket && (
          <>
            <AnswerStep page={page} kind={page.isLanding ? 'secondary' : undefined} />
            {page.isLanding && <NextStep page={page} />}
          </>
        )}
        <SlotRows host="eventHeld" given={section} gap={GAP} />
      </View>
    );
  return (
    <InTurn onFocus={() => setReached(true)} style={styles.body}>
      <SlotRows host="eventTop" given={section} gap={GAP} />
      <OrganiserRow page={page} />
      <Headline page={page} />
      {/* On phones the answer stands at the foot of the page. */}
      {isBeside && <AnswerCard page={page} />}
      {!isOver && who}
      {hasStarted && <SlotRows host="eventStarted" given={section} gap={GAP} />}
      {isOver && who}
      <TicketOptions page={page} />
      <PriceCredit page={page} />
      <SlotRows host="eventAnswer" given={section} ahead={ahead} gap={GAP} />
      <SlotRows host="eventFacts" given={section} gap={GAP} />
      <SecretHeadliner page={page} />
      <Hashtags page={page} />
      <SlotRows host="eventReactions" given={section} ahead={ahead} gap={GAP} />
      {!!competition_id && hasDoor('governance') && (
        <ListRow
          icon="users"
          title="Tournament Governance"
          caption="Vote for who controls results, the log & more"
          onPress={() => openDoor('governance', { competitionId: competition_id })}
        />
      )}
      <NearView ahead={ahead} style={styles.late}>
        <Turn at={0}>
          <GuestList page={page} />
        </Turn>
      </NearView>
      {!!ticket_url && !isOver && !isCancelled && (
        <Button
          wide
          icon="external-link"
          label="Get Passes"
          onPress={() => void SecurityService.safeOpenURL(affiliateUrl(ticket_url))}
        />
      )}
      <SlotRows host="eventPage" given={section} ahead={ahead} gap={GAP} />
      {/* Wide windows show the pictures beside the text, and posters stand whole above it, unless a match card is there. */}
      {(parseMatchCard(event.match_card) || (!isBeside && !event.poster_mode)) && (
        <NearView ahead={0} style={styles.late}>
          <Preview page={page} />
        </NearView>
      )}
      {hasDoor('report') && (
        <Button
          kind="ghost"
          icon="flag"
          label="Report Yolv"
          color={roles.muted}
          onPress={() => void (userId ? openReport('event', event.id) : openSignIn())}
        />
      )}
      {isWhoOpen && <GoingSheet event={event} onClose={() => setWhoOpen(false)} />}
    </InTurn>
  );
}

const styles = StyleSheet.create({
  // The organiser's tick stands out above the row: the picture's foot would cut it off.
  body: { paddingTop: SPACING.xs, paddingHorizontal: GUTTER, gap: GAP },
  // Brings its own distance, so that it leaves no gap when it has nothing to show.
  late: { marginTop: -GAP },
});
