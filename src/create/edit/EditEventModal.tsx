import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { MOST, MOST_TYPED } from '../../core/text/limits';
import { useFieldInSight } from '../../device/keyboard';
import { eventImageUrl } from '../../eventkit/eventMedia';
import type { DoorProps } from '../../shell/doors';
import { MessageBox } from '../../shell/session/MessageBox';
import { ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { DayButton } from '../../ui/form/DayButton';
import { Group } from '../../ui/form/Group';
import { TimeButton } from '../../ui/form/TimeButton';
import { useFaultInView } from '../../ui/form/useFaultInView';
import { Icon } from '../../ui/Icon';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { AgeRange } from '../AgeRange';
import { FIELDS, PICKED_FIELDS } from '../checks';
import { dayCount, nightStart } from '../days';
import { ScheduleBuilder } from '../ScheduleBuilder';
import { TicketPrices } from '../TicketPrices';
import { CoverField } from './CoverField';
import { EndingRow } from './EndingRow';
import { endingText } from './movedDays';
import { TierFields } from './TierFields';
import { useEditEvent } from './useEditEvent';

/** Changing an event that stands, calling it off, or deleting it. */
export default function EditEventModal(props: DoorProps<'editEvent'>) {
  const roles = useRoles();
  const edit = useEditEvent(props);
  const { form, set, busy, problem } = edit;
  const ending = endingText(props.event, form);
  const night = nightStart(form.pickedDate, form.pickedHour, form.timeSet);
  const { schedule, event_date, end_date } = props.event;
  // Acts that are added under "Manage" have no day: where there are several, this alone says on which they play. Lists
  // bring events without their programme: what is written over an unknown one would take its place.
  const showsProgramme = !!schedule?.length || (schedule !== undefined && dayCount(event_date, end_date) > 1);
  const { scroll, page, keep } = useFaultInView(FIELDS, problem, PICKED_FIELDS);
  const fieldInSight = useFieldInSight(scroll);
  const [isScrolled, setScrolled] = useState(false);

  return (
    <Sheet
      title="Edit Event"
      closeOnVeil={false}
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
        {...fieldInSight}
        style={[styles.scroll, { borderTopColor: isScrolled ? roles.line : 'transparent' }]}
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
            ref={keep.title}
            label="Title"
            fault={problem?.field === 'title'}
            placeholder="Event name"
            value={form.title}
            onChangeText={(title) => set({ title })}
            most={MOST['events.title']}
          />
          <TextField
            ref={keep.description}
            label="Description"
            placeholder="What's the vibe?"
            value={form.description}
            onChangeText={(description) => set({ description })}
            multiline
            most={MOST['events.description']}
          />
          <View>
            <TextField
              ref={keep.address}
              label="Venue"
              placeholder="Where is it?"
              value={form.address}
              onChangeText={edit.setVenue}
              most={MOST['events.venue_name']}
            />
            {(edit.geocoding || form.lat !== null) && (
              <View role="status" style={styles.spot}>
                <Icon
                  name={edit.geocoding ? 'map-pin' : 'check-circle'}
                  size={16}
                  color={edit.geocoding ? 'muted' : roles.ink(roles.success)}
                />
                <Text variant="caption" color={edit.geocoding ? 'muted' : roles.ink(roles.success)}>
                  {edit.geocoding ? 'Finding coordinates…' : 'Location Found'}
                </Text>
              </View>
            )}
          </View>
          <TextField
            ref={keep.city}
            label="City"
            placeholder="e.g. Johannesburg, Cape Town..."
            value={form.city}
            onChangeText={edit.setCity}
            most={MOST['events.city']}
          />
          <View style={styles.pair}>
            <Group label="Date" style={styles.wide}>
              <DayButton
                label="Date"
                empty="Pick a date"
                day={form.pickedDate}
                onPick={(pickedDate) => set({ pickedDate })}
                onClear={() => set({ pickedDate: null })}
              />
            </Group>
            <Group label="Time" style={styles.part}>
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
            </Group>
          </View>
          {night && <Text variant="caption">{night}</Text>}
          <Group label="End time (Optional)">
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
          </Group>
          <TicketPrices form={form} set={set} keep={keep.price} />
          <TextField
            label="Other Packages (Optional)"
            placeholder="e.g. Table bookings / packages / early birds..."
            value={form.otherPackages}
            onChangeText={(otherPackages) => set({ otherPackages })}
            most={MOST_TYPED.line}
          />
          <View style={styles.pair}>
            <TextField
              ref={keep.capacity}
              label="Capacity"
              placeholder="Max guests"
              inputMode="numeric"
              maxLength={9}
              value={form.capacity}
              onChangeText={(capacity) => set({ capacity: capacity.replace(/\D/g, '') })}
              style={styles.part}
            />
            <TextField
              ref={keep.ticketUrl}
              label="Ticket URL"
              placeholder="https://..."
              inputMode="url"
              autoCapitalize="none"
              autoCorrect={false}
              value={form.ticketUrl}
              onChangeText={(ticketUrl) => set({ ticketUrl })}
              most={MOST['events.ticket_url']}
              style={styles.wide}
            />
          </View>
          <TextField
            ref={keep.contactPhone}
            label="Contact Number"
            placeholder="+27 82 555 0123"
            inputMode="tel"
            value={form.contactPhone}
            onChangeText={(contactPhone) => set({ contactPhone })}
            most={MOST['events.contact_phone']}
          />
          <TextField
            ref={keep.contactEmail}
            label="Contact Email"
            placeholder="hello@yourvenue.co.za"
            inputMode="email"
            autoCapitalize="none"
            value={form.contactEmail}
            onChangeText={(contactEmail) => set({ contactEmail })}
            most={MOST['events.contact_email']}
          />
          <AgeRange ageMin={form.ageMin} ageMax={form.ageMax} set={set} />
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
            <EndingRow
              icon="slash"
              label="Cancel Event"
              color={roles.warning}
              isBusy={busy === 'cancel'}
              disabled={!!busy}
              onPress={() => void edit.askToCancel()}
            />
          )}
          <EndingRow
            icon="trash-2"
            label="Delete Event"
            color={roles.danger}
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
