import type { DoorProps } from '../shell/doors';
import { CategoryPickerModal } from './CategoryPickerModal';

/** The picker as other screens open it. */
export default function CategoryPickerSheet(props: DoorProps<'categories'>) {
  return <CategoryPickerModal visible {...props} />;
}
