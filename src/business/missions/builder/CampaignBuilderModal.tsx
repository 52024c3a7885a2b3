/*
 * Lays out the mission form as a full sheet: first a template picker, then four steps with a
 * footer for moving and saving. The form values, the current step, the problem text and saving all
 * come from useMissionForm, and this component decides what is visible for them. With
 * showsDatesOnly the step indicator disappears and saving is offered at once. In two panes the
 * preview stands beside all steps, otherwise it follows the creative step.
 */
import { StyleSheet, View } from 'react-native';
import { MessageBox } from '../../../shell/session/MessageBox';
import { COLUMN_WIDTH, ROW_GAP, SPACING } from '../../../theme';
import { Button } from '../../../ui/Button';
import { Sheet } from '../../../ui/overlay/Sheet';
import { ScreenHeader } from '../../../ui/ScreenHeader';
import type { HubSheetProps } from '../../hub/businessHub';
import { AdPreview } from './AdPreview';
import { AudienceStep } from './AudienceStep';
import { CreativeStep } from './CreativeStep';
import { DetailsStep } from './DetailsStep';
import { PhaseStep } from './PhaseStep';
import { StepIndicator } from './StepIndicator';
import { TemplatePicker } from './TemplatePicker';
import { LAST_MISSION_STEP, useMissionForm } from './useMissionForm';

/** Four-step form for a mission, started from a template or empty. */
export default function CampaignBuilderModal(props: HubSheetProps<'mission'>) {
  const { hub, mission, showsDatesOnly, onClose } = props;
  const {
    form,
    updateForm,
    setTargeting,
    applyTemplate,
    step,
    go,
    isChoosing,
    chooseTemplate,
    problem,
    isSaving,
    save,
  } = useMissionForm(props);
  const { isTwoPane } = hub;
  const { business_name } = hub.business;
  // One pane is as wide as the feed. Two panes add the gap and the side column, the same two
  // values that the columns below use, so the sums must stay in line.
  const width = COLUMN_WIDTH.feed + (isTwoPane ? COLUMN_WIDTH.gap + COLUMN_WIDTH.side : 0);
  const fields = { form, updateForm, problem };
  // Decides between the save button and NEXT. In the dates-only form the first step already saves,
  // so the remaining steps are not needed.
  const canSave = showsDatesOnly || step === LAST_MISSION_STEP;

  // Built once and placed in either layout. The preview is added here for one pane only, because
  // two panes already show it at the side.
  const steps = (
    <View style={styles.steps}>
      {!showsDatesOnly && <StepIndicator step={step} onSelectStep={go} />}
      {step === 1 && <DetailsStep {...fields} showsDatesOnly={showsDatesOnly} />}
      {step === 2 && <CreativeStep {...fields} />}
      {step === 3 && <AudienceStep targeting={form.targeting} onTargetingChange={setTargeting} />}
      {step === 4 && <PhaseStep phases={form.phases} onChange={(phases) => updateForm({ phases })} />}
      {step === 2 && !isTwoPane && <AdPreview form={form} business_name={business_name} />}
    </View>
  );
  // There are two ways back. Closing the sheet from step 3 leads to step 2, and from step 1 or the
  // picker it leaves the form. The arrow in the header skips the steps and returns to the picker,
  // or closes the sheet if the picker is already open or only dates are shown. The footer's Back
  // button is locked while saving, so the step cannot be changed there during a write.
  return (
    <Sheet
      kind="full"
      label={mission ? 'Edit Mission' : 'New Mission'}
      width={width}
      step={isChoosing ? 0 : step}
      // Android: the back button returns to the previous step.
      onClose={() => (!isChoosing && step > 1 ? go(step - 1) : onClose())}
      header={
        <View style={[styles.header, { maxWidth: width }]}>
          <ScreenHeader
            title={mission ? 'Edit Mission' : 'New Mission'}
            onBack={isChoosing || showsDatesOnly ? onClose : chooseTemplate}
          />
        </View>
      }
      footer={
        isChoosing ? undefined : (
          <>
            <MessageBox error={problem?.text} />
            <View style={styles.row}>
              {step > 1 && (
                <Button
                  kind="secondary"
                  icon="arrow-left"
                  label="Back"
                  disabled={isSaving}
                  onPress={() => go(step - 1)}
                  style={styles.back}
                />
              )}
              {canSave ? (
                <Button
                  icon={showsDatesOnly ? 'play' : 'save'}
                  label={showsDatesOnly ? 'RESUME' : mission ? 'UPDATE' : 'LAUNCH'}
                  busy={isSaving}
                  onPress={save}
                  style={styles.next}
                />
              ) : (
                <Button
                  icon="arrow-right"
                  iconAt="end"
                  label="NEXT"
                  onPress={() => go(step + 1)}
                  style={styles.next}
                />
              )}
            </View>
          </>
        )
      }
    >
      {isChoosing ? (
        <TemplatePicker onSelect={applyTemplate} onSkip={() => go(1)} />
      ) : isTwoPane ? (
        <View style={styles.columns}>
          {steps}
          <View style={styles.side}>
            <AdPreview form={form} business_name={business_name} />
          </View>
        </View>
      ) : (
        steps
      )}
    </Sheet>
  );
}

/**
 * Back and the main button share the row as 1 to 2.4: of 340 points without the gap they get 100
 * and 240. On step 1 there is no Back button, so the main one fills the row.
 */
const styles = StyleSheet.create({
  header: { width: '100%', alignSelf: 'center' },
  columns: { flexDirection: 'row', gap: COLUMN_WIDTH.gap },
  steps: { flex: 1, minWidth: 0, gap: SPACING.md },
  side: { width: COLUMN_WIDTH.side, paddingTop: 80 },
  row: { flexDirection: 'row', gap: ROW_GAP },
  back: { flex: 1 },
  next: { flex: 2.4 },
});
