/*
 * Shows a form for each playbook stage and stores the resulting missions in a single request. The
 * forms live here: `StageBlock` reports changes, `toStageMissions` derives the missions again on
 * every render, and `publish` checks and saves them. Edits are kept as a draft until a save
 * succeeds. The ids in the forms must stay the same from the first attempt to the last, so that a
 * retry refers to the same missions.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { changedFields } from '../../../core/changedFields';
import { useBusy } from '../../../core/hooks/useBusy';
import { useDraft } from '../../../core/hooks/useDraft';
import { useFormProblem } from '../../../core/hooks/useFormProblem';
import { newId } from '../../../core/text/ids';
import { linkProblem } from '../../../core/text/linkProblem';
import { showToast } from '../../../core/toast';
import { CampaignManager } from '../../../data/business/campaignManager';
import { MessageBox } from '../../../shell/session/MessageBox';
import { ROW_GAP } from '../../../theme';
import { Button } from '../../../ui/Button';
import { Sheet } from '../../../ui/overlay/Sheet';
import { Text } from '../../../ui/Text';
import type { HubSheetProps } from '../../hub/businessHub';
import { showStoredMissions } from '../showStoredMissions';
import { StageBlock } from './StageBlock';
import { initialStageForms, PLAYBOOK_STAGES, type StageForms, toStageMissions } from './stageForms';

const offerCountText = (count: number) => `${count} stage ${count === 1 ? 'offer' : 'offers'}`;

/** Creates up to three offers, one per event phase, and publishes them at once. */
export default function StagePlaybookModal({ hub, onClose }: HubSheetProps<'stages'>) {
  // The initializer runs once per opening, so the ids don't change between renders. `start` is
  // also the baseline that the draft is compared with.
  const [start] = useState(() => initialStageForms(newId, hub.ownLink));
  const [forms, setForms] = useState(start);
  const [error, setError] = useFormProblem<string>('');
  const [isBusy, startWork, endWork] = useBusy();
  // Once sent, the offers may be stored even if the response was lost. Keep their ids for the retry.
  const [isSent, setSent] = useState(false);
  // Before sending, the draft needs only what differs from `start`. Afterwards it holds all forms,
  // even unedited ones: reopening the sheet creates new ids, and a retry with those could store
  // the same offers twice.
  const { clearDraft } = useDraft(
    `draft:stages:${hub.userId}`,
    () => (isSent ? forms : changedFields(forms, start)),
    (draft: Partial<StageForms>) => setForms((now) => ({ ...now, ...draft })),
  );
  // Can hold fewer entries than `enabled`, because stages without a headline are left out. With
  // three stages on and one headline empty, the button says "Publish 2 stage offers". With all
  // headlines empty it falls back to the 3 enabled ones, and pressing it shows the error about the
  // missing headline.
  const missions = toStageMissions(forms, hub.business);
  const enabled = PLAYBOOK_STAGES.filter(({ key }) => forms[key].enabled).length;

  async function publish() {
    if (!missions.length) return setError('Enable at least one stage and add a headline.');
    // Checks the links after normalization, and only those of offers that would be published. A
    // bad link in a disabled stage doesn't block the others.
    if (missions.some(({ cta_url }) => linkProblem(cta_url ?? '')))
      return setError('One of the links leads nowhere. Type a web address, or leave it empty.');
    // Stops a second tap from sending the offers again while a request is running.
    if (!startWork()) return;
    // Must happen before the request, so that the draft keeps the ids even if the response never
    // arrives.
    setSent(true);
    setError('');
    const storedMissions = await CampaignManager.save(missions);
    endWork();
    // The sheet stays open with its forms and ids, ready for another attempt.
    if (!storedMissions) return setError('Could not publish. Please try again.');
    // The draft may go only now that the offers are stored. Earlier, a failed attempt would lose
    // the texts and ids.
    clearDraft();
    showStoredMissions(hub, storedMissions);
    hub.show('campaigns');
    showToast(`Published ${offerCountText(storedMissions.length)}.`, 'success');
    onClose();
  }

  return (
    <Sheet
      title="Stage Playbook"
      caption="One offer for each part of the night — published in a tap."
      closeOnBackdrop={false}
      onClose={onClose}
      footer={
        <>
          <MessageBox error={error} />
          <Button
            label={enabled ? `Publish ${offerCountText(missions.length || enabled)}` : 'Enable a stage'}
            disabled={!enabled}
            busy={isBusy}
            onPress={() => void publish()}
          />
        </>
      }
    >
      <View style={styles.list}>
        {/* The default headline "We're here at the Yolv" is false at events where the business has no stall. */}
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
