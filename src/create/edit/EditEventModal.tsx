import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { MAX_INPUT_LENGTHS, MAX_LENGTHS } from '../../core/text/limits';
import { useKeepFieldVisible } from '../../device/keyboard';
import { eventImageUrl } from '../../eventkit/eventMedia';
import type { ScreenProps } from '../../shell/screens';
import { MessageBox } from '../../shell/session/MessageBox';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { DateButton } from '../../ui/form/DateButton';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { TimeButton } from '../../ui/form/TimeButton';
import { useScrollToProblem } from '../../ui/form/useScrollToProblem';
import { Icon } from '../../ui/Icon';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { AgeRangeFields } from '../AgeRangeFields';
import { countDays, nightStartWarning } from '../eventTimes';
import { FORM_FIELDS, PICKER_FIELDS } from '../postProblems';
import { ScheduleBuilder } from '../ScheduleBuilder';
import { TicketPriceFields } from '../TicketPriceFields';
import { CoverField } from './CoverField';
import { EndEventRow } from './EndEventRow';
import { eventEndText } from './shiftEventDates';
import { TierFields } from './TierFields';
import { useEditEvent } from './useEditEvent';

/** Form to edit, cancel or delete an existing event. */
export default function EditEventModal(props: ScreenProps<'editEvent'>) {
  const colors = useColors();
  const edit = useEditEvent(props);
  const { form, set, busy, problem } = edit;
  const ending = eventEndText(props.event, form);
  const night = nightStartWarning(form.pickedDate, form.pickedHour, form.timeSet);
  const { schedule, event_date, end_date } = props.event;
  // Events from lists lack the programme, so hide its editor: saving would overwrite the stored one. For
  // events of several days, the editor also assigns days to acts added under "Manage".
  const showsProgramme =
    !!schedule?.length || (schedule !== undefined && countDays(event_date, end_date) > 1);
  const { scroll, page, keep: keepFieldVisible } = useScrollToProblem(FORM_FIELDS, problem, PICKER_FIELDS);
  const keepVisibleProps = useKeepFieldVisible(scroll);
  const [isScrolled, setScrolled] = useState(false);

  return (
    <Sheet
      title="Edit Event"
      closeOnBackdrop={false}
      isUnsaved={edit.isUnsaved}
      scroll={false}
      padded={false}
      onClose={props.onClose}
      footer={
        <>
          <MessageBox error={problem?.errorText} />
          <Button wide label="Save Changes" busy={busy === 'save'} disabled={!!busy} onPress={edit.save} />
        </>
      }
    >
      <ScrollView
        ref={scroll}
        {...keepVisibleProps}
        style={[styles.scroll, { borderTopColor: isScrolled ? colors.line : 'transparent' }]}
        contentContainerStyle={styles.page}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="interactive"
        scrollEventThrottle={100}
        onScroll={({ nativeEvent }) => setScrolled(nativeEvent.contentOffset.y > 2)}
      >
        <View ref={page} collapsable={false} pointerEvents={busy ? 'none' : 'auto'} style={styles.fields}>
          <CoverField
            url={edit.cover ?? eventImageUrl(props.event)}
            isUploading={busy === 'save' && !!edit.cover}
            onPress={() => void edit.pickCover()}
          />
          <TextField
            ref={keepFieldVisible.title}
            label="Title"
            hasError={problem?.field === 'title'}
            placeholder="Event name"
            value={form.title}
            onChangeText={(title) => set({ title })}
            characterLimit={MAX_LENGTHS['events.title']}
          />
          <TextField
            ref={keepFieldVisible.description}
            label="Description"
            placeholder="What's the vibe?"
            value={form.description}
            onChangeText={(description) => set({ description })}
            multiline
            characterLimit={MAX_LENGTHS['events.description']}
          />
          <View>
            <TextField
              ref={keepFieldVisible.address}
              label="Venue"
              placeholder="Where is it?"
              value={form.address}
              onChangeText={edit.setVenue}
              characterLimit={MAX_LENGTHS['events.venue_name']}
            />
            {(edit.geocoding || form.lat !== null) && (
              <View role="status" style={styles.spot}>
                <Icon
                  name={edit.geocoding ? 'map-pin' : 'check-circle'}
                  size={16}
                  color={edit.geocoding ? 'muted' : colors.ink(colors.success)}
                />
                <Text variant="caption" color={edit.geocoding ? 'muted' : colors.ink(colors.success)}>
                  {edit.geocoding ? 'Finding coordinates…' : 'Location Found'}
                </Text>
              </View>
            )}
          </View>
          <TextField
            ref={keepFieldVisible.city}
            label="City"
            placeholder="e.g. Johannesburg, Cape Town..."
            value={form.city}
            onChangeText={edit.setCity}
            characterLimit={MAX_LENGTHS['events.city']}
          />
          <View style={styles.pair}>
            <FieldGroup label="Date" style={styles.wide}>
              <DateButton
                label="Date"
                empty="Pick a date"
                day={form.pickedDate}
                onPick={(pickedDate) => set({ pickedDate })}
                onClear={() => set({ pickedDate: null })}
              />
            </FieldGroup>
            <FieldGroup label="Time" style={styles.part}>
              <TimeButton
                icon="clock"
                label="Time"
                empty="Pick a time"
                hour={form.pickedHour}
                minute={form.pickedMinute}
                isSet={form.timeSet}
                onPick={edit.setStart}
                onClear={() => set({ timeSet: false })}
              />
            </FieldGroup>
          </View>
          {night && <Text variant="caption">{night}</Text>}
          <FieldGroup label="End time (Optional)">
            <TimeButton
              icon="clock"
              label="End time"
              empty="Pick a time"
              hour={form.endHour ?? form.pickedHour}
              minute={form.endMinute ?? 0}
              isSet={form.endTimeSet}
              onPick={(endHour, endMinute) => set({ endHour, endMinute, endTimeSet: true })}
              onClear={() => set({ endTimeSet: false })}
            />
            {!!ending && <Text variant="caption">{ending}</Text>}
          </FieldGroup>
          <TicketPriceFields form={form} set={set} problemRef={keepFieldVisible.price} />
          <TextField
            label="Other Packages (Optional)"
            placeholder="e.g. Table bookings / packages / early birds..."
            value={form.otherPackages}
            onChangeText={(otherPackages) => set({ otherPackages })}
            characterLimit={MAX_INPUT_LENGTHS.line}
          />
          <View style={styles.pair}>
            <TextField
              ref={keepFieldVisible.capacity}
              label="Capacity"
              placeholder="Max guests"
              inputMode="numeric"
              maxLength={9}
              value={form.capacity}
              onChangeText={(capacity) => set({ capacity: capacity.replace(/\D/g, '') })}
              style={styles.part}
            />
            <TextField
              ref={keepFieldVisible.ticketUrl}
              label="Ticket URL"
              placeholder="https://..."
              inputMode="url"
              autoCapitalize="none"
              autoCorrect={false}
              value={form.ticketUrl}
              onChangeText={(ticketUrl) => set({ ticketUrl })}
              characterLimit={MAX_LENGTHS['events.ticket_url']}
              style={styles.wide}
            />
          </View>
          <TextField
            ref={keepFieldVisible.contactPhone}
            label="Contact Number"
            placeholder="+27 82 555 0123"
            inputMode="tel"
            value={form.contactPhone}
            onChangeText={(contactPhone) => set({ contactPhone })}
            characterLimit={MAX_LENGTHS['events.contact_phone']}
          />
          <TextField
            ref={keepFieldVisible.contactEmail}
            label="Contact Email"
            placeholder="hello@yourvenue.co.za"
            inputMode="email"
            autoCapitalize="none"
            value={form.contactEmail}
            onChangeText={(contactEmail) => set({ contactEmail })}
            characterLimit={MAX_LENGTHS['events.contact_email']}
          />
          <AgeRangeFields ageMin={form.ageMin} ageMax={form.ageMax} set={set} />
          {showsProgramme && (
            <ScheduleBuilder
              form={{
                ...form,
                pickedDate: event_date,
                endDate: end_date,
                isRecurring: false,
              }}
              set={set}
            />
          )}
          <TierFields
            tiers={form.tiers}
            eventId={props.event.id}
            onChange={(tiers) => set({ tiers })}
            open={edit.openTier}
            setOpen={edit.setOpenTier}
          />
        </View>
        <View style={styles.endings}>
          {edit.isCancelled ? (
            <Text variant="caption">This event is cancelled.</Text>
          ) : (
            <EndEventRow
              icon="slash"
              label="Cancel Event"
              color={colors.warning}
              isBusy={busy === 'cancel'}
              disabled={!!busy}
              onPress={() => void edit.askToCancel()}
            />
          )}
          <EndEventRow
            icon="trash-2"
            label="Delete Event"
            color={colors.danger}
            isBusy={busy === 'delete'}
            disabled={!!busy}
            onPress={() => void edit.askToDelete()}
          />
        </View>
      </ScrollView>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  scroll: { flex: 1, borderTopWidth: 1 },
  page: { padding: SPACING.lg, paddingTop: SPACING.sm },
  fields: { gap: SPACING.md },
  pair: { flexDirection: 'row', gap: SPACING.sm },
  part: { flex: 1 },
  wide: { flex: 1.25 },
  spot: { flexDirection: 'row', alignItems: 'center', gap: 6, marginTop: SPACING.sm },
  endings: { marginTop: SPACING.xl, gap: ROW_GAP },
});
