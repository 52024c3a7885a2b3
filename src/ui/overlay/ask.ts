import { isSame } from '../../core/isSame';
import { createSignal } from '../../core/signal';

export type ConfirmQuestion = {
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

export type MenuQuestion = { title?: string; message?: string; items: MenuItem[] };

export type Question = { id: number } & (
  | { as: 'confirm'; given: ConfirmQuestion; answer: (yes: boolean) => void }
  | { as: 'menu'; given: MenuQuestion; answer: (key: string | null) => void }
);

let open: readonly Question[] = [];
let nextId = 1;
const changes = createSignal();

function put(next: readonly Question[]) {
  open = next;
  changes.tell();
}

export const questions = {
  get: () => open,
  watch: changes.watch,
  /** Whoever was asked is gone: nobody says yes in their place. */
  dropAll() {
    for (const one of open) one.as === 'confirm' ? one.answer(false) : one.answer(null);
  },
};

/** A second tap that comes at once finds its question asked already, and counts as a no. */
const isAsked = (given: Question['given']) => open.some((one) => isSame(one.given, given));

function ask<A>(make: (id: number, answer: (value: A) => void) => Question) {
  return new Promise<A>((resolve) => {
    const id = nextId++;
    const answer = (value: A) => {
      put(open.filter((one) => one.id !== id));
      resolve(value);
    };
    put([...open, make(id, answer)]);
  });
}

/** A question with two buttons. Cancel, back and a tap beside it answer false. */
export const confirm = async (given: ConfirmQuestion) =>
  !isAsked(given) && ask<boolean>((id, answer) => ({ id, as: 'confirm', given, answer }));

/** A short list of actions. Answers the chosen key, or null. */
export const chooseFrom = async (given: MenuQuestion) =>
  isAsked(given) ? null : ask<string | null>((id, answer) => ({ id, as: 'menu', given, answer }));
