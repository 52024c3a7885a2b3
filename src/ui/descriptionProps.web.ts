import type { ViewInstance } from 'react-native';

/** The line below a control's name, for who doesn't see it. The toolkit hands no descriptions on. */
export const descriptionProps = (caption?: string | null) => ({
  ref: (view: ViewInstance | null) =>
    (view as unknown as HTMLElement | null)?.setAttribute('aria-description', caption ?? ''),
});
