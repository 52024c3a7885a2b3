import { StyleSheet, View } from 'react-native';
import { MessageBox } from '../../../shell/session/MessageBox';
import { COLUMN, ROW_GAP, SPACING } from '../../../theme';
import { Button } from '../../../ui/Button';
import { Sheet } from '../../../ui/overlay/Sheet';
import { ScreenHeader } from '../../../ui/ScreenHeader';
import type { SheetProps } from '../../hub/hub';
import { AdPreview } from './AdPreview';
import { CreativeStep } from './CreativeStep';
import { CrowdStep } from './CrowdStep';
import { DetailsStep } from './DetailsStep';
import { PhaseStep } from './PhaseStep';
import { Steps } from './Steps';
import { TemplatePicker } from './TemplatePicker';
import { LAST_STEP, useMissionForm } from './useMissionForm';

/** Where a mission is written, from a template or from nothing, in four steps. */
export default function CampaignBuilderModal(props: SheetProps<'mission'>) {
  const { hub, mission, isDated, onClose } = props;
  const { form, put, answer, begin, step, go, isChoosing, choose, fault, isSaving, save } =
    useMissionForm(props);
  const { isBeside } = hub;
  const { business_name } = hub.business;
  const width = COLUMN.feed + (isBeside ? COLUMN.gap + COLUMN.side : 0);
  const fields = { form, put, fault };
  const canSave = isDated || step === LAST_STEP;

  const steps = (
    <View style={styles.steps}>
      {!isDated && <Steps step={step} onGo={go} />}
      {step === 1 && <DetailsStep {...fields} isDated={isDated} />}
      {step === 2 && <CreativeStep {...fields} />}
      {step === 3 && <CrowdStep targeting={form.targeting} onAnswer={answer} />}
      {step === 4 && <PhaseStep phases={form.phases} onChange={(phases) => put({ phases })} />}
      {step === 2 && !isBeside && <AdPreview form={form} business_name={business_name} />}
    </View>
  );
  return (
    <Sheet
      kind="full"
      label={mission ? 'Edit Mission' : 'New Mission'}
      width={width}
      step={isChoosing ? 0 : step}
      // The phone's own way back leads through the steps.
      onClose={() => (!isChoosing && step > 1 ? go(step - 1) : onClose())}
      header={
        <View style={[styles.header, { maxWidth: width }]}>
          <ScreenHeader
            title={mission ? 'Edit Mission' : 'New Mission'}
            onBack={isChoosing || isDated ? onClose : choose}
          />
        </View>
      }
      footer={
        isChoosing ? undefined : (
          <>
            <MessageBox error={fault?.text} />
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
                  icon={isDated ? 'play' : 'save'}
                  label={isDated ? 'RESUME' : mission ? 'UPDATE' : 'LAUNCH'}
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
        <TemplatePicker onSelect={begin} onSkip={() => go(1)} />
      ) : isBeside ? (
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

const styles = StyleSheet.create({
  header: { width: '100%', alignSelf: 'center' },
  columns: { flexDirection: 'row', gap: COLUMN.gap },
  steps: { flex: 1, minWidth: 0, gap: SPACING.md },
  side: { width: COLUMN.side, paddingTop: 80 },
  row: { flexDirection: 'row', gap: ROW_GAP },
  back: { flex: 1 },
  next: { flex: 2.4 },
});
