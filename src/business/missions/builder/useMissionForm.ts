/*
 * Runs the mission form from opening to saving. It starts from a stored mission or an empty form,
 * restores a draft over that, and applies edits and templates to the same `form` state. Saving
 * validates first, then either changes the stored mission or saves a new one under an id fixed in
 * advance. A failed save keeps the form, id and draft for another try; a successful one clears the
 * draft, shows the result and closes the sheet.
 */
import { useState } from 'react';
import { changedFields } from '../../../core/changedFields';
import { useBusy } from '../../../core/hooks/useBusy';
import { useDraft } from '../../../core/hooks/useDraft';
import { useFormProblem } from '../../../core/hooks/useFormProblem';
import { isEqual } from '../../../core/isEqual';
import { newId } from '../../../core/text/ids';
import { localDay } from '../../../core/time/time';
import { CampaignManager } from '../../../data/business/campaignManager';
import { haptics } from '../../../device/haptics';
import type { HubSheetProps } from '../../hub/businessHub';
import { showStoredMissions } from '../showStoredMissions';
import {
  EMPTY_MISSION_FORM,
  findDateProblem,
  findMissionProblem,
  type MissionForm,
  type MissionFormProblem,
  toMissionForm,
  toMissionRow,
} from './missionForm';
import { MISSION_STEPS } from './StepIndicator';
import type { CampaignTemplate } from './templates';

export const LAST_MISSION_STEP = MISSION_STEPS.length;

/** State of the mission form: steps, draft and saving. */
export function useMissionForm({ hub, mission, showsDatesOnly = false, onClose }: HubSheetProps<'mission'>) {
  // Computed once and kept without a setter, as the fixed baseline for finding changed fields in
  // drafts and updates.
  const [start] = useState(() => toMissionForm(mission, hub.ownLink));
  const [form, setForm] = useState(start);
  // Reuse the id for every retry, also after an app restart: an earlier request may have succeeded.
  const [id, setId] = useState(() => mission?.id ?? newId());
  const [step, setStep] = useState(1);
  // The template choice opens first for new missions only.
  const [isChoosing, setChoosing] = useState(!mission);
  const [problem, setProblem] = useFormProblem<MissionFormProblem | null>(null);
  const [isSaving, startSaving, endSaving] = useBusy();

  /**
   * Returns whether the draft's mission was already stored although its response was lost. Reusing its id
   * would overwrite it.
   */
  const hasArrived = (draftId: string, draft: MissionForm) => {
    const savedMission = hub.business.campaigns.find((mission) => mission.id === draftId);
    // Passing both sides through `toMissionRow` evens out formatting, so a draft name with extra
    // spaces still equals the stored one. Targeting, which includes the phases, is blanked and
    // does not count.
    const textsOf = (mission: MissionForm) => ({
      ...toMissionRow(mission, draftId, hub.business.id),
      targeting: {},
    });
    return !!savedMission && isEqual(textsOf(draft), textsOf(toMissionForm(savedMission, '')));
  };

  const changes = changedFields(form, start);
  const { clearDraft } = useDraft(
    // The date-only form hides the other fields, so it must not restore a draft of them.
    showsDatesOnly ? null : `draft:mission:${hub.userId}:${mission?.id ?? 'new'}`,
    () => (Object.keys(changes).length ? { ...changes, id } : {}),
    ({ id: draftId, ...draft }: Partial<MissionForm> & { id?: string }) => {
      // The draft holds changed fields only, so `start` fills in the rest for the comparison.
      // `clearDraft` comes from this same `useDraft` call, so this callback must not reach it
      // before the hook has returned.
      if (!mission && draftId && hasArrived(draftId, { ...start, ...draft })) return clearDraft();
      if (draftId) setId(draftId);
      setForm((now) => ({ ...now, ...draft }));
      setChoosing(false);
    },
  );

  const goToStep = (next: number) => {
    setStep(next);
    setChoosing(false);
  };
  const fail = (next: MissionFormProblem) => {
    setProblem(next);
    // Opens the page with the invalid field; going there also closes the template choice.
    if (!showsDatesOnly || next.step === 1) goToStep(next.step);
  };

  async function save() {
    const newProblem = showsDatesOnly ? findDateProblem(form) : findMissionProblem(form);
    if (newProblem) return fail(newProblem);
    // This save sets the mission to active again, so a last day in the past is refused. Today and
    // an open end both pass.
    if (showsDatesOnly && form.end_date && form.end_date < localDay())
      return fail({ step: 1, field: 'end_date', text: 'Choose a last day that is still to come.' });
    setProblem(null);
    // A falsy result ends this call, so a second press cannot send another request while one is
    // running.
    if (!startSaving()) return;
    const business_id = hub.business.id;
    const { start_date, end_date } = form;
    const row = toMissionRow(form, id, business_id);
    // The starting values go through the same conversion as the current ones, so a difference in
    // formatting alone does not count as a change.
    const startRow = toMissionRow(start, id, business_id);
    const savedMission = await (showsDatesOnly
      ? CampaignManager.change(id, { start_date, end_date, status: 'active' })
      : mission
        ? // `business_id` is unchanged, but an update needs at least one column.
          CampaignManager.change(id, { business_id, ...changedFields(row, startRow) }, startRow)
        : CampaignManager.save([row]));
    endSaving();
    // Keeps the current step. None of the text inputs compares itself with 'phases', so the
    // message marks none of them as wrong.
    if (!savedMission)
      return setProblem({ step, field: 'phases', text: 'Could not save campaign. Please try again.' });
    haptics.success();
    clearDraft();
    showStoredMissions(hub, savedMission);
    hub.show('campaigns');
    onClose();
  }

  return {
    form,
    updateForm(change: Partial<MissionForm>) {
      setProblem(null);
      setForm((now) => ({ ...now, ...change }));
    },
    // Copies the form, the targeting and the category, so other answers stay. Setting `age_min` to
    // '18' in a category without answers gives `{ age_min: '18' }`.
    setTargeting: (category: keyof MissionForm['targeting'], field: string, value: string[] | string) =>
      setForm((now) => ({
        ...now,
        targeting: { ...now.targeting, [category]: { ...now.targeting[category], [field]: value } },
      })),
    applyTemplate({ form: texts, targeting, phases }: CampaignTemplate) {
      // An existing mission keeps its dates and link.
      const base = mission ? form : { ...EMPTY_MISSION_FORM, cta_url: hub.ownLink };
      // For a new mission, whatever was typed before is dropped, because `base` is the empty form.
      // The template's targeting and phases replace the old ones in both cases.
      setForm({ ...base, ...texts, targeting, phases });
      goToStep(1);
    },
    step,
    go: goToStep,
    isChoosing,
    chooseTemplate: () => setChoosing(true),
    problem,
    isSaving,
    save: () => void save(),
  };
}
