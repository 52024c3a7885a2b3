import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { MOST, tooLong } from '../../core/text/limits';
import { type Crew, CrewManager, NO_NAME } from '../../data/people/crewManager';
import { ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { choiceKeys, tabStop } from '../../ui/choiceKeys';
import { Icon } from '../../ui/Icon';
import { Sheet } from '../../ui/overlay/Sheet';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { CrewTile } from './CrewTile';
import { CREW_COLORS, CREW_ICONS } from './look';

const COLOR_NAMES = ['Violet', 'Pink', 'Green', 'Orange', 'Blue', 'Amber', 'Cyan', 'Red'];

interface Props {
  onCreated: (crew: Crew) => void;
  onClose: () => void;
}

export default function CreateCrewModal({ onCreated, onClose }: Props) {
  const roles = useRoles();
  const [id] = useState(newId);
  const [name, setName] = useState('');
  const [description, setDescription] = useState('');
  const [icon, setIcon] = useState<string>(CREW_ICONS[0]);
  const [color, setColor] = useState<string>(CREW_COLORS[0]);
  const [isBusy, startWork, endWork] = useBusy();

  const create = async () => {
    if (!name.trim()) return tell(NO_NAME, 'error');
    const excess = tooLong(name, MOST['crews.name']) || tooLong(description, MOST['crews.description']);
    if (excess) return tell(`${excess}.`, 'error');
    if (!startWork()) return;
    try {
      const crew = await CrewManager.createCrew({ id, name, description: description.trim(), icon, color });
      tell(`Crew "${crew.name}" created`, 'success');
      onCreated(crew);
      onClose();
    } catch (error) {
      tell((error as Error).message, 'error');
      endWork();
    }
  };

  return (
    <Sheet
      title="New Crew"
      closeOnVeil={!name && !description}
      isUnsaved={!!(name || description) && !isBusy}
      onClose={onClose}
      footer={<Button label="Create Crew" busy={isBusy} onPress={() => void create()} />}
    >
      <View style={styles.form}>
        <View style={styles.preview}>
          <CrewTile icon={icon} color={color} size={76} />
        </View>
        <TextField
          label="Crew name"
          hideLabel
          placeholder="Crew name (e.g. The Saturday Squad)"
          value={name}
          onChangeText={setName}
          most={MOST['crews.name']}
          editable={!isBusy}
        />
        <TextField
          label="What it is about"
          hideLabel
          placeholder="What's this crew about? (optional)"
          value={description}
          onChangeText={setDescription}
          most={MOST['crews.description']}
          multiline
          editable={!isBusy}
        />
        <Text variant="over">Icon</Text>
        <View role="radiogroup" aria-label="Icon" style={styles.choices} {...choiceKeys}>
          {CREW_ICONS.map((one) => {
            const isChosen = one === icon;
            return (
              <PressableScale
                key={one}
                accessibilityRole="radio"
                accessibilityLabel={one.replace('-', ' ')}
                accessibilityState={{ checked: isChosen }}
                tabIndex={tabStop(isChosen)}
                haptic="select"
                onPress={() => setIcon(one)}
                style={[
                  styles.icon,
                  {
                    backgroundColor: isChosen ? roles.soft(color) : roles.fill,
                    borderColor: isChosen ? color : 'transparent',
                  },
                ]}
              >
                <Icon material name={one} size={24} color={isChosen ? roles.softInk(color) : 'muted'} />
              </PressableScale>
            );
          })}
        </View>
        <Text variant="over">Color</Text>
        <View role="radiogroup" aria-label="Color" style={styles.colors} {...choiceKeys}>
          {CREW_COLORS.map((one, at) => {
            const isChosen = one === color;
            return (
              <PressableScale
                key={one}
                accessibilityRole="radio"
                accessibilityLabel={COLOR_NAMES[at]}
                accessibilityState={{ checked: isChosen }}
                tabIndex={tabStop(isChosen)}
                haptic="select"
                hitSlop={4}
                onPress={() => setColor(one)}
                style={[styles.ring, { borderColor: isChosen ? roles.text : 'transparent' }]}
              >
                <View style={[styles.dot, { backgroundColor: one }]} />
              </PressableScale>
            );
          })}
        </View>
      </View>
    </Sheet>
  );
}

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
