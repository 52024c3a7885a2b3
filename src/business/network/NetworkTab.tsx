import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { EcosystemManager } from '../../data/business/ecosystemManager';
import { ROW_GAP, SIGNAL, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { ListRow } from '../../ui/ListRow';
import { SectionHeader } from '../../ui/SectionHeader';
import { Text } from '../../ui/Text';
import type { Hub, TabProps } from '../hub/hub';
import { InfoCard } from '../hub/InfoCard';
import { PROGRAMMES } from './programmes';

/** Stands for the platform's own programmes, whichever was chosen. */
const PARTNER = 'ecosystem-partner';
const COLORS: Partial<Record<string, string>> = { active: SIGNAL.success, pending: SIGNAL.warning };

/** With whom the business works together, and with whom it could. */
export default function NetworkTab({ hub }: TabProps) {
  const { partners } = hub.business;
  const [joining, setJoining] = useState<string | null>(null);
  // The same request with each attempt: it may have arrived after all.
  const [id, setId] = useState(newId);

  async function handleJoinEcosystem(label: string) {
    setJoining(label);
    const isSent = await EcosystemManager.requestPartnership(hub.business.id, PARTNER, 'ecosystem', id);
    setJoining(null);
    if (!isSent) return tell('Could not send request. Try again.', 'error');
    setId(newId());
    tell(`Request sent to join ${label}. Check your inbox.`, 'success');
    hub.reload();
  }

  return (
    <View style={styles.page}>
      <SectionHeader title="Connects & The Network" style={styles.first} />
      {partners.length ? (
        <View role="list" aria-label="Connects">
          {partners.map((partner, at) => (
            <PartnerRow key={partner.id} partner={partner} line={at > 0} />
          ))}
        </View>
      ) : (
        <InfoCard
          icon="globe"
          title="No Connects yet"
          text="Link up with Backers, co-Yolv hosts, and API Connects to grow your Stacks."
        />
      )}
      {PROGRAMMES.map(({ icon, label, text, color }) => (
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
  partner: Hub['business']['partners'][number];
  line: boolean;
}

function PartnerRow({ partner, line }: PartnerRowProps) {
  const roles = useRoles();
  const { partner_name, partner_type, revenue_share, status } = partner;
  return (
    <View role="listitem">
      <ListRow
        icon="link-2"
        title={partner_name || 'A business'}
        caption={[partner_type, `Rev share ${revenue_share ?? 0}%`].filter(Boolean).join(' · ')}
        line={line}
        end={
          <Text variant="over" color={roles.ink(COLORS[status] ?? '#94a3b8')}>
            {status}
          </Text>
        }
      />
    </View>
  );
}

const styles = StyleSheet.create({ page: { gap: ROW_GAP }, first: { marginTop: 0 } });
