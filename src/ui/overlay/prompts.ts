import { isEqual } from '../../core/isEqual';
import { createSignal } from '../../core/signal';

export type ConfirmOptions = {
  title: string;
  message?: string;
  /** Label of the button that confirms. */
  action: string;
  cancel?: string;
  /** Marks a destructive action. */
  danger?: boolean;
  icon?: string;
};

export type MenuOption = {
  key: string;
  label: string;
  caption?: string;
  icon?: string;
  material?: boolean;
  danger?: boolean;
  disabled?: boolean;
  selected?: boolean;
};

export type MenuOptions = { title?: string; message?: string; items: MenuOption[] };

export type OpenPrompt = { id: number } & (
  | { type: 'confirm'; options: ConfirmOptions; respond: (yes: boolean) => void }
  | { type: 'menu'; options: MenuOptions; respond: (key: string | null) => void }
);

let openPrompts: readonly OpenPrompt[] = [];
let nextId = 1;
const changes = createSignal();

function setOpenPrompts(next: readonly OpenPrompt[]) {
  openPrompts = next;
  changes.emit();
}

export const promptStore = {
  get: () => openPrompts,
  watch: changes.watch,
  /** Cancels all open prompts, for example on sign-out. */
  cancelAll() {
    for (const prompt of openPrompts)
      prompt.type === 'confirm' ? prompt.respond(false) : prompt.respond(null);
  },
};

/**
 * Returns whether the same prompt is already open, which happens after a double tap. The second prompt counts
 * as cancelled.
 */
const isPromptShown = (options: OpenPrompt['options']) =>
  openPrompts.some((prompt) => isEqual(prompt.options, options));

function showPrompt<A>(createPrompt: (id: number, respond: (value: A) => void) => OpenPrompt) {
  return new Promise<A>((resolve) => {
    const id = nextId++;
    const respond = (value: A) => {
      setOpenPrompts(openPrompts.filter((prompt) => prompt.id !== id));
      resolve(value);
    };
    setOpenPrompts([...openPrompts, createPrompt(id, respond)]);
  });
}

/** Shows a dialog with two buttons. Resolves to false on cancel, back or a tap on the backdrop. */
export const showConfirm = async (options: ConfirmOptions) =>
  !isPromptShown(options) &&
  showPrompt<boolean>((id, respond) => ({ id, type: 'confirm', options, respond }));

/** Shows a menu. Resolves to the selected key, or null if it was closed. */
export const showMenu = async (options: MenuOptions) =>
  isPromptShown(options)
    ? null
    : showPrompt<string | null>((id, respond) => ({ id, type: 'menu', options, respond }));
