/*
 * Shows a rail of offers that fit an event, its current phase and the viewer. The outer component
 * decides whether offers may appear at all; `OfferTiles` then works out the phase, reads the
 * offers for it, filters them for the viewer and renders what remains. A clock that ticks by the
 * minute drives both the phase and the regular refetch. Whenever there is nothing to show, the
 * whole section is absent, heading included.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../../core/hooks/useMinute';
import { CampaignManager } from '../../../data/business/campaignManager';
import { campaignMatchesViewer } from '../../../data/business/campaignMatch';
import { type EventPhase, getEventPhaseKey, PHASE_META } from '../../../data/business/eventPhase';
import { queryKey } from '../../../data/kit/cacheKeys';
import { useCacheRevision } from '../../../data/kit/useCacheRevision';
import { useRead } from '../../../data/kit/useRead';
import { useIdentity } from '../../../shell/identity/useIdentity';
import { useAuth } from '../../../shell/session/useAuth';
import type { EventSlotProps } from '../../../shell/slots';
import { GUTTER, ROW_GAP, SPACING, useColors } from '../../../theme';
import { Icon } from '../../../ui/Icon';
import { FadeInView } from '../../../ui/motion/FadeInView';
import { Rail } from '../../../ui/Rail';
import { Text } from '../../../ui/Text';
import { useResumeCount } from '../../../ui/useResumeCount';
import { CampaignAdTile } from './CampaignAdTile';

/**
 * Applied after matching, so offers that don't suit the viewer take no place away from others.
 */
const MAX_OFFERS = 3;
const REFETCH_INTERVAL_MS = 10 * 60_000;

/** Offers of businesses for this event and its current phase. Users in incognito mode get none. */
export default function EventContextualAds({ event, userId }: EventSlotProps) {
  const { identityMode, loading } = useIdentity();
  // Also renders nothing while the identity is loading, or offers could flash up before the mode
  // is known.
  if (loading || identityMode === 'celebrity') return null;
  // The key remounts the tiles for another event or user, which restarts `openedAt` and drops the
  // state of the previous one.
  return <OfferTiles key={`${event.id} ${userId}`} event={event} userId={userId} />;
}

/**
 * Returns the phase along with its offers. The current phase can move on while the old offers are
 * still displayed, and their heading has to match them. A falsy response is passed on unchanged.
 */
async function readOffers(phase: EventPhase['phase']) {
  const offers = await CampaignManager.readForPhase(phase);
  return offers && { phase, offers };
}

function OfferTiles({ event, userId }: Pick<EventSlotProps, 'event' | 'userId'>) {
  const colors = useColors();
  const viewer = useAuth().profile;
  // Recalculates the phase while the page is open.
  const minute = Number(useMinute());
  const now = getEventPhaseKey(event, { now: minute });
  // Refetch regularly: businesses end and edit offers. Intervals start when the page opens, which spreads the
  // requests of a full venue.
  const [openedAt] = useState(minute);
  // Refetch when the user's block list changes: the response excludes blocked businesses.
  const blocks = useCacheRevision(queryKey('blocks', userId ?? ''));
  // A change in any of these parts triggers a new read: the phase, a return to the app, the
  // interval or the block list. For a page opened at 20:07, the interval number goes from 0 to 1
  // at 20:17, not at 20:10.
  const refetchKey = [
    now,
    useResumeCount(),
    Math.floor((minute - openedAt) / REFETCH_INTERVAL_MS),
    blocks,
  ].join(' ');
  const { value } = useRead(event.id, () => readOffers(now), refetchKey);
  if (!value) return null;
  const { phase, offers } = value;
  // Matching happens on each render with the current minute, so the tiles can change without a new
  // request.
  const tiles = offers
    .filter(({ interests, event_categories }) =>
      campaignMatchesViewer({ interests, behaviour: { event_categories } }, viewer, event, new Date(minute)),
    )
    .slice(0, MAX_OFFERS);
  if (!tiles.length) return null;
  // Uses the phase of the loaded offers, not `now`.
  const { label, icon, color } = PHASE_META[phase];
  const ink = colors.ink(color);
  return (
    <FadeInView>
      <View role="region" aria-label="Sponsored Missions" style={styles.section}>
        <View style={styles.head}>
          <Icon name={icon} size={14} color={ink} />
          <Text variant="over" color={ink}>
            {label}
          </Text>
          <Text variant="small" style={styles.count}>{`${tiles.length} live`}</Text>
        </View>
        <Rail label="Sponsored Missions" bleed={GUTTER}>
          {tiles.map((campaign) => (
            <CampaignAdTile key={campaign.id} campaign={campaign} color={color} />
          ))}
        </Rail>
        <Text variant="small">Sponsored Missions · Dav Orozo DeDezeri</Text>
      </View>
    </FadeInView>
  );
}

const styles = StyleSheet.create({
  section: { gap: ROW_GAP },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  count: { marginLeft: 'auto' },
});
