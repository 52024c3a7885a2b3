import type { ScreenProps } from '../shell/screens';
import { CategoryPickerModal } from './CategoryPickerModal';

/** The picker as other screens open it. */
export default function CategoryPickerSheet(props: ScreenProps<'categories'>) {
  return <CategoryPickerModal visible {...props} />;
}
