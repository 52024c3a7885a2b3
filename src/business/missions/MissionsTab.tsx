/*
 * Lists the missions of a business and lets the owner create, edit, renew, pause or resume them.
 * Forms are opened through the hub, while a status change is written from here: the list shows it
 * at once, the write follows, and a failure puts the former status back. Without missions a prompt
 * takes the place of the list, and the cards below it stay in both cases.
 */
import { StyleSheet, View } from 'react-native';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import type { AdCampaign } from '../../data/business/businessManager';
import { CampaignManager, type MissionStatus } from '../../data/business/campaignManager';
import { ROW_GAP } from '../../theme';
import { SectionHeader } from '../../ui/SectionHeader';
import type { HubTabProps } from '../hub/businessHub';
import { InfoCard } from '../hub/InfoCard';
import { FirstMissionPrompt, StagePlaybookCard } from './FirstMissionPrompt';
import { MissionRow } from './MissionRow';

/** All missions of the business in any state, newest first. */
export default function MissionsTab({ hub }: HubTabProps) {
  const write = useOptimisticWrite();
  const { campaigns } = hub.business;

  // The mission is the row as it was drawn at the press, so mission.status still holds the former
  // value when undo needs it.
  async function toggle(mission: AdCampaign, status: MissionStatus) {
    // Keeps what the latest hub.change returned, that is, whether the hub took the change.
    let isShown = false;
    // Builds a callback and changes nothing yet, so the same code serves apply and undo. It maps
    // over the business as it is when the callback runs, so changes made to other missions in the
    // meantime survive.
    const show = (next: string) => () => {
      isShown = hub.change((business) => ({
        ...business,
        campaigns: business.campaigns.map((row) => (row.id === mission.id ? { ...row, status: next } : row)),
      }));
    };
    // The mission id is the key, which ties the write to this one mission.
    const isStored = await write({
      key: mission.id,
      apply: show(status),
      write: () => CampaignManager.updateStatus(mission.id, status),
      undo: show(mission.status),
      message: 'Could not update mission status.',
    });
    // Refetch: the dashboard was loading and ignored the change.
    if (isStored && !isShown) hub.reload();
  }

  return (
    <View style={styles.page}>
      <SectionHeader
        title="Active Missions"
        action={{ label: 'NEW', onPress: () => hub.open('mission', {}) }}
        style={styles.first}
      />
      {campaigns.length ? (
        <View role="list" aria-label="Missions" style={styles.page}>
          {campaigns.map((mission) => (
            <MissionRow
              key={mission.id}
              mission={mission}
              onEdit={() => hub.open('mission', { mission })}
              onRenew={() => hub.open('mission', { mission, showsDatesOnly: true })}
              onToggle={(status) => void toggle(mission, status)}
            />
          ))}
        </View>
      ) : (
        <FirstMissionPrompt hub={hub} />
      )}
      <StagePlaybookCard hub={hub} />
      <InfoCard
        icon="gift"
        title="Boost reach with a gift"
        text="Redeem a gift to unlock wider reach — priced by how far you want to go."
        onPress={() => hub.open('boost', {})}
      />
      <InfoCard
        icon="info"
        title="Yolv Phase Targeting"
        text="Reach Ravazu PRE-YOLV (transport, outfits, hype), IN THE YOLV (food, drinks, merch), and POST-YOLV (shots, reviews, next Yolv Passes). Set phases when building your Mission."
      />
    </View>
  );
}

const styles = StyleSheet.create({ page: { gap: ROW_GAP }, first: { marginTop: 0 } });
