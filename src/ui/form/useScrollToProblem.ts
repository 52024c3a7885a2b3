import { useEffect, useRef } from 'react';
import type { ScrollViewInstance, TextInputInstance, ViewInstance } from 'react-native';

/** Delay after switching to another form step, until its layout is complete. */
const LAYOUT_DELAY_MS = 60;
const SCROLL_MS = 320;
/** Space above the field for its label. */
const LABEL_HEIGHT = 44;

/**
 * Scrolls to the field with a validation error and focuses it. Fields in `pickerFields` open a picker, so
 * they get no focus.
 */
export function useScrollToProblem<Field extends string>(
  names: readonly Field[],
  problem: { field: Field } | null,
  pickerFields: readonly Field[] = [],
) {
  const scroll = useRef<ScrollViewInstance>(null);
  const page = useRef<ViewInstance>(null);
  const fields = useRef<Partial<Record<Field, TextInputInstance | ViewInstance | null>>>({});

  useEffect(() => {
    if (!problem) return;
    const scrollTimer = setTimeout(() => {
      if (!page.current) return;
      fields.current[problem.field]?.measureLayout(page.current, (_x, y) =>
        scroll.current?.scrollTo({ y: Math.max(0, y - LABEL_HEIGHT), animated: true }),
      );
    }, LAYOUT_DELAY_MS);
    const focusTimer = setTimeout(() => {
      if (!pickerFields.includes(problem.field)) fields.current[problem.field]?.focus();
    }, LAYOUT_DELAY_MS + SCROLL_MS);
    return () => {
      clearTimeout(scrollTimer);
      clearTimeout(focusTimer);
    };
  }, [problem]);

  const refSetterOf = (field: Field) => (view: TextInputInstance | ViewInstance | null) => {
    fields.current[field] = view;
  };

  return {
    scroll,
    page,
    focus: (field: Field) => fields.current[field]?.focus(),
    keep: Object.fromEntries(names.map((field) => [field, refSetterOf(field)])) as Record<
      Field,
      ReturnType<typeof refSetterOf>
    >,
  };
}

export type ProblemScroller<Field extends string> = ReturnType<typeof useScrollToProblem<Field>>;
