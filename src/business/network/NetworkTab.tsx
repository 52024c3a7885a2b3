/*
 * Lists the partners that arrive with the hub, then a card for each entry of PARTNER_PROGRAMMES
 * with a join button. A press sends a partnership request for the shared platform partner, and a
 * success reloads the hub so that the list can catch up. One label in state disables the join
 * buttons while a request runs, and one request id is kept until a send succeeds.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { newId } from '../../core/text/ids';
import { showToast } from '../../core/toast';
import { EcosystemManager } from '../../data/business/ecosystemManager';
import { ROW_GAP, SIGNAL_COLORS, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { ListRow } from '../../ui/ListRow';
import { SectionHeader } from '../../ui/SectionHeader';
import { Text } from '../../ui/Text';
import type { BusinessHub, HubTabProps } from '../hub/businessHub';
import { InfoCard } from '../hub/InfoCard';
import { PARTNER_PROGRAMMES } from './partnerProgrammes';

/** Partner id for all programmes of the platform. */
const PLATFORM_PARTNER = 'ecosystem-partner';
/**
 * Any other status has no entry here, and PartnerRow then falls back to grey.
 */
const STATUS_COLORS: Partial<Record<string, string>> = {
  active: SIGNAL_COLORS.success,
  pending: SIGNAL_COLORS.warning,
};

/** Partners of the business and programmes that it can join. */
export default function NetworkTab({ hub }: HubTabProps) {
  const { partners } = hub.business;
  // Holds the label of the programme being sent, or null when idle. The matching button shows busy
  // while all of them are disabled, so a second press cannot start another request with the same
  // id.
  const [joining, setJoining] = useState<string | null>(null);
  // Reuse the id for every retry: an earlier request may have succeeded.
  const [id, setId] = useState(newId);

  // The label only serves the button state and the toasts: the request carries the same partner
  // and kind for each programme.
  async function handleJoinEcosystem(label: string) {
    setJoining(label);
    const isSent = await EcosystemManager.requestPartnership(
      hub.business.id,
      PLATFORM_PARTNER,
      'ecosystem',
      id,
    );
    setJoining(null);
    if (!isSent) return showToast('Could not send request. Try again.', 'error');
    // Reached only after a success: the next request is a new one and must not carry the id of
    // this one.
    setId(newId());
    showToast(`Request sent to join ${label}. Check your inbox.`, 'success');
    hub.reload();
  }

  return (
    <View style={styles.page}>
      <SectionHeader title="Connects & The Network" style={styles.first} />
      {partners.length ? (
        <View role="list" aria-label="Connects">
          {partners.map((partner, index) => (
            <PartnerRow key={partner.id} partner={partner} hasSeparator={index > 0} />
          ))}
        </View>
      ) : (
        <InfoCard
          icon="globe"
          title="No Connects yet"
          text="Link up with Backers, co-Yolv hosts, and API Connects to grow your Stacks."
        />
      )}
      {PARTNER_PROGRAMMES.map(({ icon, label, text, color }) => (
        <InfoCard
          key={label}
          icon={icon}
          color={color}
          title={label}
          text={text}
          end={
            <Button
              kind="soft"
              color={color}
              label="JOIN"
              accessibilityLabel={`Join ${label}`}
              haptic="medium"
              busy={joining === label}
              disabled={joining !== null}
              onPress={() => void handleJoinEcosystem(label)}
            />
          }
        />
      ))}
    </View>
  );
}

interface PartnerRowProps {
  partner: BusinessHub['business']['partners'][number];
  hasSeparator: boolean;
}

function PartnerRow({ partner, hasSeparator }: PartnerRowProps) {
  const colors = useColors();
  // With no type and no share the caption is 'Rev share 0%', as filter drops the empty part before
  // the join can put a dot beside it.
  const { partner_name, partner_type, revenue_share, status } = partner;
  return (
    <View role="listitem">
      <ListRow
        icon="link-2"
        title={partner_name || 'A business'}
        caption={[partner_type, `Rev share ${revenue_share ?? 0}%`].filter(Boolean).join(' · ')}
        hasDivider={hasSeparator}
        end={
          <Text variant="over" color={colors.ink(STATUS_COLORS[status] ?? '#94a3b8')}>
            {status}
          </Text>
        }
      />
    </View>
  );
}

const styles = StyleSheet.create({ page: { gap: ROW_GAP }, first: { marginTop: 0 } });
