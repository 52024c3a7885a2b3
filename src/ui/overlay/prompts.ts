import { isEqual } from '../../core/isEqual';
import { createSignal } from '../../core/signal';

export type ConfirmOptions = {
  title: string;
  message?: string;
  /** The words on the button that answers true. */
  action: string;
  cancel?: string;
  /** The action deletes, ends or hides something. */
  danger?: boolean;
  icon?: string;
};

export type MenuItem = {
  key: string;
  label: string;
  caption?: string;
  icon?: string;
  material?: boolean;
  danger?: boolean;
  disabled?: boolean;
  selected?: boolean;
};

export type MenuOptions = { title?: string; message?: string; items: MenuItem[] };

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
  /** Whoever was asked is gone: nobody says yes in their place. */
  dropAll() {
    for (const prompt of openPrompts)
      prompt.type === 'confirm' ? prompt.respond(false) : prompt.respond(null);
  },
};

/** A second tap that comes at once finds its question asked already, and counts as a no. */
const isPromptShown = (options: OpenPrompt['options']) =>
  openPrompts.some((prompt) => isEqual(prompt.options, options));

function showPrompt<A>(createPrompt: (id: number, answer: (value: A) => void) => OpenPrompt) {
  return new Promise<A>((resolve) => {
    const id = nextId++;
    const respond = (value: A) => {
      setOpenPrompts(openPrompts.filter((prompt) => prompt.id !== id));
      resolve(value);
    };
    setOpenPrompts([...openPrompts, createPrompt(id, respond)]);
  });
}

/** A question with two buttons. Cancel, back and a tap beside it answer false. */
export const showConfirm = async (options: ConfirmOptions) =>
  !isPromptShown(options) &&
  showPrompt<boolean>((id, respond) => ({ id, type: 'confirm', options, respond }));

/** A short list of actions. Answers the chosen key, or null. */
export const showMenu = async (options: MenuOptions) =>
  isPromptShown(options)
    ? null
    : showPrompt<string | null>((id, respond) => ({ id, type: 'menu', options, respond }));
