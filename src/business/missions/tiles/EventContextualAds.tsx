import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../../core/hooks/useMinute';
import { CampaignManager } from '../../../data/business/campaignManager';
import { campaignMatchesViewer } from '../../../data/business/campaignMatch';
import { type EventPhase, getEventPhaseKey, PHASE_META } from '../../../data/business/eventPhase';
import { keyOf } from '../../../data/kit/cacheKeys';
import { useOutdated } from '../../../data/kit/useOutdated';
import { useRead } from '../../../data/kit/useRead';
import { useIdentity } from '../../../shell/identity/useIdentity';
import { useAuth } from '../../../shell/session/useAuth';
import type { EventSection } from '../../../shell/slots';
import { GUTTER, ROW_GAP, SPACING, useRoles } from '../../../theme';
import { Icon } from '../../../ui/Icon';
import { FadeInView } from '../../../ui/motion/FadeInView';
import { Rail } from '../../../ui/Rail';
import { Text } from '../../../ui/Text';
import { useReturns } from '../../../ui/useReturns';
import { CampaignAdTile } from './CampaignAdTile';

const MOST = 3;
const AGAIN_MS = 10 * 60_000;

/** What businesses offer to people at this event, in this part of its night. Nobody who hides is offered anything. */
export default function EventContextualAds({ event, userId }: EventSection) {
  const { identityMode, loading } = useIdentity();
  if (loading || identityMode === 'celebrity') return null;
  return <Offers key={`${event.id} ${userId}`} event={event} userId={userId} />;
}

async function readOffers(phase: EventPhase['phase']) {
  const offers = await CampaignManager.atEvent(phase);
  return offers && { phase, offers };
}

function Offers({ event, userId }: Pick<EventSection, 'event' | 'userId'>) {
  const roles = useRoles();
  const viewer = useAuth().profile;
  // The night begins and ends while people look at its page.
  const minute = Number(useMinute());
  const now = getEventPhaseKey(event, { now: minute });
  // And a business ends an offer, or corrects its price. Each page counts from when it was opened: a full house doesn't ask at once.
  const [openedAt] = useState(minute);
  // Whoever blocks the business behind one sees it no longer.
  const blocks = useOutdated(keyOf('blocks', userId ?? ''));
  const part = [now, useReturns(), Math.floor((minute - openedAt) / AGAIN_MS), blocks].join(' ');
  const { value } = useRead(event.id, () => readOffers(now), part);
  if (!value) return null;
  const { phase, offers } = value;
  const tiles = offers
    .filter(({ interests, event_categories }) =>
      campaignMatchesViewer({ interests, behaviour: { event_categories } }, viewer, event, new Date(minute)),
    )
    .slice(0, MOST);
  if (!tiles.length) return null;
  const { label, icon, color } = PHASE_META[phase];
  const ink = roles.ink(color);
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
