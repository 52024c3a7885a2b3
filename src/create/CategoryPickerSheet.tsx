import type { ScreenProps } from '../shell/screens';
import { CategoryPickerModal } from './CategoryPickerModal';

/** Opens the category picker as a screen. */
export default function CategoryPickerSheet(props: ScreenProps<'categories'>) {
  return <CategoryPickerModal visible {...props} />;
}
