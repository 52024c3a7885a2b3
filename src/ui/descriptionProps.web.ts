import type { ViewInstance } from 'react-native';

/**
 * Returns the props that add a description to a control, for screen readers. React Native Web doesn't forward
 * `aria-description`, so set it through the ref.
 */
export const descriptionProps = (caption?: string | null) => ({
  ref: (view: ViewInstance | null) =>
    (view as unknown as HTMLElement | null)?.setAttribute('aria-description', caption ?? ''),
});
