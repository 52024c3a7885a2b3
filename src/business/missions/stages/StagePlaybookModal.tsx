import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { changesOf } from '../../../core/changesOf';
import { useBusy } from '../../../core/hooks/useBusy';
import { useDraft } from '../../../core/hooks/useDraft';
import { useFault } from '../../../core/hooks/useFault';
import { tell } from '../../../core/tell';
import { newId } from '../../../core/text/ids';
import { linkFault } from '../../../core/text/linkFault';
import { CampaignManager } from '../../../data/business/campaignManager';
import { MessageBox } from '../../../shell/session/MessageBox';
import { ROW_GAP } from '../../../theme';
import { Button } from '../../../ui/Button';
import { Sheet } from '../../../ui/overlay/Sheet';
import { Text } from '../../../ui/Text';
import type { SheetProps } from '../../hub/hub';
import { putMissions } from '../putMissions';
import { StageBlock } from './StageBlock';
import { missionsOf, PLAYBOOK_STAGES, type StageForms, startOf } from './stages';

const offers = (count: number) => `${count} stage ${count === 1 ? 'offer' : 'offers'}`;

/** Up to three offers, one for each part of a night, live with one tap. */
export default function StagePlaybookModal({ hub, onClose }: SheetProps<'stages'>) {
  const [start] = useState(() => startOf(newId, hub.ownLink));
  const [forms, setForms] = useState(start);
  const [error, setError] = useFault<string>('');
  const [isBusy, startWork, endWork] = useBusy();
  // Once they went out they may have arrived, whatever was heard: the next attempt sends the same ones.
  const [isSent, setSent] = useState(false);
  const { clearDraft } = useDraft(
    `draft:stages:${hub.userId}`,
    () => (isSent ? forms : changesOf(forms, start)),
    (kept: Partial<StageForms>) => setForms((now) => ({ ...now, ...kept })),
  );
  const missions = missionsOf(forms, hub.business);
  const enabled = PLAYBOOK_STAGES.filter(({ key }) => forms[key].enabled).length;

  async function publish() {
    if (!missions.length) return setError('Enable at least one stage and add a headline.');
    if (missions.some(({ cta_url }) => linkFault(cta_url ?? '')))
      return setError('One of the links leads nowhere. Type a web address, or leave it empty.');
    if (!startWork()) return;
    setSent(true);
    setError('');
    const stored = await CampaignManager.save(missions);
    endWork();
    if (!stored) return setError('Could not publish. Please try again.');
    clearDraft();
    putMissions(hub, stored);
    hub.show('campaigns');
    tell(`Published ${offers(stored.length)}.`, 'success');
    onClose();
  }

  return (
    <Sheet
      title="Stage Playbook"
      caption="One offer for each part of the night — published in a tap."
      closeOnVeil={false}
      onClose={onClose}
      footer={
        <>
          <MessageBox error={error} />
          <Button
            label={enabled ? `Publish ${offers(missions.length || enabled)}` : 'Enable a stage'}
            disabled={!enabled}
            busy={isBusy}
            onPress={() => void publish()}
          />
        </>
      }
    >
      <View style={styles.list}>
        {/* The words they begin with, "We're here at the Yolv", are true at one's own alone. */}
        <Text variant="caption">Every event’s page can show them, also where you have no stall.</Text>
        {PLAYBOOK_STAGES.map((stage) => (
          <StageBlock
            key={stage.key}
            stage={stage}
            form={forms[stage.key]}
            onChange={(change) =>
              setForms((now) => ({ ...now, [stage.key]: { ...now[stage.key], ...change } }))
            }
          />
        ))}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({ list: { gap: ROW_GAP } });
