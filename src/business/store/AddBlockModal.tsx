/*
 * Lists the entries of `BLOCK_TYPES` in a sheet and passes the type of the tapped one to the
 * caller, which does the adding.
 */
import { View } from 'react-native';
import { ListRow } from '../../ui/ListRow';
import { Sheet } from '../../ui/overlay/Sheet';
import { BLOCK_TYPES, type BlockType } from './blockTypes';

interface AddBlockModalProps {
  onClose: () => void;
  onAdd: (type: BlockType) => void;
}

export const AddBlockModal = ({ onClose, onAdd }: AddBlockModalProps) => (
  <Sheet title="Add Block" onClose={onClose}>
    <View>
      {BLOCK_TYPES.map(({ type, label, icon, desc }, index) => (
        <ListRow
          key={type}
          icon={icon}
          title={label}
          caption={desc}
          hasDivider={index > 0}
          onPress={() => {
            // Closing comes first, so if the caller opens something in `onAdd`, this close call
            // cannot shut it again.
            onClose();
            onAdd(type);
          }}
        />
      ))}
    </View>
  </Sheet>
);
