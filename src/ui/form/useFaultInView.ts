import { useEffect, useRef } from 'react';
import type { ScrollViewInstance, TextInputInstance, ViewInstance } from 'react-native';

/** A step that has just been turned to needs a moment to stand. */
const STAND_MS = 60;
const SCROLL_MS = 320;
/** Leaves the field's label in view. */
const ABOVE = 44;

/**
 * Brings the field that a message is about into view and puts the cursor there. Fields in `picked` are filled by
 * choosing and take no cursor.
 */
export function useFaultInView<Field extends string>(
  names: readonly Field[],
  fault: { field: Field } | null,
  picked: readonly Field[] = [],
) {
  const scroll = useRef<ScrollViewInstance>(null);
  const page = useRef<ViewInstance>(null);
  const fields = useRef<Partial<Record<Field, TextInputInstance | ViewInstance | null>>>({});

  useEffect(() => {
    if (!fault) return;
    const standing = setTimeout(() => {
      if (!page.current) return;
      fields.current[fault.field]?.measureLayout(page.current, (_x, y) =>
        scroll.current?.scrollTo({ y: Math.max(0, y - ABOVE), animated: true }),
      );
    }, STAND_MS);
    const scrolled = setTimeout(() => {
      if (!picked.includes(fault.field)) fields.current[fault.field]?.focus();
    }, STAND_MS + SCROLL_MS);
    return () => {
      clearTimeout(standing);
      clearTimeout(scrolled);
    };
  }, [fault]);

  const keeper = (field: Field) => (view: TextInputInstance | ViewInstance | null) => {
    fields.current[field] = view;
  };

  return {
    scroll,
    page,
    focus: (field: Field) => fields.current[field]?.focus(),
    keep: Object.fromEntries(names.map((field) => [field, keeper(field)])) as Record<
      Field,
      ReturnType<typeof keeper>
    >,
  };
}

export type FaultInView<Field extends string> = ReturnType<typeof useFaultInView<Field>>;
