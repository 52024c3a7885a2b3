import { useState } from 'react';
import { changesOf } from '../../../core/changesOf';
import { useBusy } from '../../../core/hooks/useBusy';
import { useDraft } from '../../../core/hooks/useDraft';
import { useFault } from '../../../core/hooks/useFault';
import { isSame } from '../../../core/isSame';
import { newId } from '../../../core/text/ids';
import { localDay } from '../../../core/time/time';
import { CampaignManager } from '../../../data/business/campaignManager';
import { haptics } from '../../../device/haptics';
import type { SheetProps } from '../../hub/hub';
import { putMissions } from '../putMissions';
import { datesFault, EMPTY_FORM, type Fault, faultOf, formOf, type MissionForm, rowOf } from './missionForm';
import { STEPS } from './Steps';
import type { CampaignTemplate } from './templates';

export const LAST_STEP = STEPS.length;

/** The form behind the steps, its draft, and storing it. */
export function useMissionForm({ hub, mission, isDated = false, onClose }: SheetProps<'mission'>) {
  const [start] = useState(() => formOf(mission, hub.ownLink));
  const [form, setForm] = useState(start);
  // The same one with each attempt, also after the app was closed: it may have arrived after all.
  const [id, setId] = useState(() => mission?.id ?? newId());
  const [step, setStep] = useState(1);
  const [isChoosing, setChoosing] = useState(!mission);
  const [fault, setFault] = useFault<Fault | null>(null);
  const [isSaving, startSaving, endSaving] = useBusy();

  /** It was stored though its answer got lost: the next new mission would take its place. */
  const hasArrived = (kept: string, typed: MissionForm) => {
    const stored = hub.business.campaigns.find((one) => one.id === kept);
    const textsOf = (one: MissionForm) => ({ ...rowOf(one, kept, hub.business.id), targeting: {} });
    return !!stored && isSame(textsOf(typed), textsOf(formOf(stored, '')));
  };

  const changes = changesOf(form, start);
  const { clearDraft } = useDraft(
    // The date form shows none of the other fields, so it must not restore an edit of them.
    isDated ? null : `draft:mission:${hub.userId}:${mission?.id ?? 'new'}`,
    () => (Object.keys(changes).length ? { ...changes, id } : {}),
    ({ id: kept, ...typed }: Partial<MissionForm> & { id?: string }) => {
      if (!mission && kept && hasArrived(kept, { ...start, ...typed })) return clearDraft();
      if (kept) setId(kept);
      setForm((now) => ({ ...now, ...typed }));
      setChoosing(false);
    },
  );

  const go = (next: number) => {
    setStep(next);
    setChoosing(false);
  };
  const fail = (next: Fault) => {
    setFault(next);
    if (!isDated || next.step === 1) go(next.step);
  };

  async function save() {
    const wrong = isDated ? datesFault(form) : faultOf(form);
    if (wrong) return fail(wrong);
    if (isDated && form.end_date && form.end_date < localDay())
      return fail({ step: 1, field: 'end_date', text: 'Choose a last day that is still to come.' });
    setFault(null);
    if (!startSaving()) return;
    const business_id = hub.business.id;
    const { start_date, end_date } = form;
    const row = rowOf(form, id, business_id);
    const startRow = rowOf(start, id, business_id);
    const stored = await (isDated
      ? CampaignManager.change(id, { start_date, end_date, status: 'active' })
      : mission
        ? // `business_id` is unchanged, but an update needs at least one column.
          CampaignManager.change(id, { business_id, ...changesOf(row, startRow) }, startRow)
        : CampaignManager.save([row]));
    endSaving();
    if (!stored)
      return setFault({ step, field: 'phases', text: 'Could not save campaign. Please try again.' });
    haptics.success();
    clearDraft();
    putMissions(hub, stored);
    hub.show('campaigns');
    onClose();
  }

  return {
    form,
    put: (change: Partial<MissionForm>) => setForm((now) => ({ ...now, ...change })),
    answer: (category: keyof MissionForm['targeting'], field: string, answer: string[] | string) =>
      setForm((now) => ({
        ...now,
        targeting: { ...now.targeting, [category]: { ...now.targeting[category], [field]: answer } },
      })),
    begin({ form: texts, targeting, phases }: CampaignTemplate) {
      // An existing mission keeps its days and its link.
      const base = mission ? form : { ...EMPTY_FORM, cta_url: hub.ownLink };
      setForm({ ...base, ...texts, targeting, phases });
      go(1);
    },
    step,
    go,
    isChoosing,
    choose: () => setChoosing(true),
    fault,
    isSaving,
    save: () => void save(),
  };
}
