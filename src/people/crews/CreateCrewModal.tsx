/*
 * Renders the form for founding a crew and sends it to `CrewManager.createCrew`. Name,
 * description, icon and color live in local state, and the preview tile and the icon choices are
 * redrawn from it as the user picks. `create` validates first, then takes the busy lock, writes,
 * reports the new crew through `onCreated` and closes last. A failed write keeps the sheet open
 * with everything typed still in place.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { newId } from '../../core/text/ids';
import { excessLengthText, MAX_LENGTHS } from '../../core/text/limits';
import { showToast } from '../../core/toast';
import { CREW_NAME_REQUIRED, type Crew, CrewManager } from '../../data/people/crewManager';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Sheet } from '../../ui/overlay/Sheet';
import { PressableScale } from '../../ui/PressableScale';
import { arrowKeyNavigation, rovingTabIndex } from '../../ui/rovingFocus';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { CrewIcon } from './CrewIcon';
import { CREW_COLORS, CREW_ICONS } from './crewStyle';

/**
 * Labels for screen readers, matched to `CREW_COLORS` by position. Both lists have eight entries,
 * so adding, removing or moving a color there needs the same change here; index 2, for example,
 * pairs "Green" with `#10b981`.
 */
const COLOR_NAMES = ['Violet', 'Pink', 'Green', 'Orange', 'Blue', 'Amber', 'Cyan', 'Red'];

interface Props {
  onCreated: (crew: Crew) => void;
  onClose: () => void;
}

export default function CreateCrewModal({ onCreated, onClose }: Props) {
  const colors = useColors();
  // `newId` is passed uncalled, so React runs it once on mount. The id stays the same across
  // renders, and a retry after a failed request sends the same id again.
  const [id] = useState(newId);
  const [name, setName] = useState('');
  const [description, setDescription] = useState('');
  const [icon, setIcon] = useState<string>(CREW_ICONS[0]);
  const [color, setColor] = useState<string>(CREW_COLORS[0]);
  const [isBusy, startWork, endWork] = useBusy();

  // Both checks run before the lock is taken, so a rejected form leaves the button usable.
  const create = async () => {
    if (!name.trim()) return showToast(CREW_NAME_REQUIRED, 'error');
    // The name is checked first and `||` stops at the first excess, so the user sees one message
    // at a time.
    const excess =
      excessLengthText(name, MAX_LENGTHS['crews.name']) ||
      excessLengthText(description, MAX_LENGTHS['crews.description']);
    if (excess) return showToast(`${excess}.`, 'error');
    // A second press while a request is pending ends here, which keeps one form from sending two
    // requests at once.
    if (!startWork()) return;
    try {
      const crew = await CrewManager.createCrew({ id, name, description: description.trim(), icon, color });
      showToast(`Crew "${crew.name}" created`, 'success');
      onCreated(crew);
      onClose();
    } catch (error) {
      showToast((error as Error).message, 'error');
      // Only a failure releases the lock. After a success the sheet is closing, and staying busy
      // prevents another submit in the meantime.
      endWork();
    }
  };

  // Text in either field disables closing by backdrop and marks the sheet as unsaved; a changed
  // icon or color alone does not. `isUnsaved` is false while busy, and so also when `create` calls
  // `onClose` after a success.
  return (
    <Sheet
      title="New Crew"
      closeOnBackdrop={!name && !description}
      isUnsaved={!!(name || description) && !isBusy}
      onClose={onClose}
      footer={<Button label="Create Crew" busy={isBusy} onPress={() => void create()} />}
    >
      <View style={styles.form}>
        <View style={styles.preview}>
          <CrewIcon icon={icon} color={color} size={76} />
        </View>
        <TextField
          label="Crew name"
          hideLabel
          placeholder="Crew name (e.g. The Saturday Squad)"
          value={name}
          onChangeText={setName}
          characterLimit={MAX_LENGTHS['crews.name']}
          editable={!isBusy}
        />
        <TextField
          label="What it is about"
          hideLabel
          placeholder="What's this crew about? (optional)"
          value={description}
          onChangeText={setDescription}
          characterLimit={MAX_LENGTHS['crews.description']}
          multiline
          editable={!isBusy}
        />
        <Text variant="over">Icon</Text>
        <View role="radiogroup" aria-label="Icon" style={styles.choices} {...arrowKeyNavigation}>
          {CREW_ICONS.map((iconName) => {
            const isChosen = iconName === icon;
            return (
              <PressableScale
                key={iconName}
                accessibilityRole="radio"
                accessibilityLabel={iconName.replace('-', ' ')}
                accessibilityState={{ checked: isChosen }}
                tabIndex={rovingTabIndex(isChosen)}
                haptic="select"
                onPress={() => setIcon(iconName)}
                style={[
                  styles.icon,
                  {
                    backgroundColor: isChosen ? colors.soft(color) : colors.fill,
                    borderColor: isChosen ? color : 'transparent',
                  },
                ]}
              >
                <Icon material name={iconName} size={24} color={isChosen ? colors.softInk(color) : 'muted'} />
              </PressableScale>
            );
          })}
        </View>
        <Text variant="over">Color</Text>
        <View role="radiogroup" aria-label="Color" style={styles.colors} {...arrowKeyNavigation}>
          {CREW_COLORS.map((iconName, index) => {
            // `iconName` holds a hex color from `CREW_COLORS` here, which serves as key, value and
            // fill.
            const isChosen = iconName === color;
            return (
              <PressableScale
                key={iconName}
                accessibilityRole="radio"
                accessibilityLabel={COLOR_NAMES[index]}
                accessibilityState={{ checked: isChosen }}
                tabIndex={rovingTabIndex(isChosen)}
                haptic="select"
                hitSlop={4}
                onPress={() => setColor(iconName)}
                style={[styles.ring, { borderColor: isChosen ? colors.text : 'transparent' }]}
              >
                <View style={[styles.dot, { backgroundColor: iconName }]} />
              </PressableScale>
            );
          })}
        </View>
      </View>
    </Sheet>
  );
}

/**
 * Icons at 18% width fit at most five to a row, since six would need 108%, and `flexGrow` shares
 * out the rest. In `ring`, border and padding take 5 on each side, leaving 38 - 10 = 28 for the
 * dot, so its radius of 14 makes a circle.
 */
const styles = StyleSheet.create({
  form: { gap: ROW_GAP, paddingBottom: SPACING.xs },
  preview: { alignItems: 'center', paddingBottom: SPACING.xs },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  icon: {
    width: '18%',
    flexGrow: 1,
    minHeight: 52,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    borderWidth: 2,
  },
  colors: { flexDirection: 'row', justifyContent: 'space-between' },
  ring: { width: 38, height: 38, padding: 3, borderRadius: 19, borderWidth: 2 },
  dot: { flex: 1, borderRadius: 14 },
});
