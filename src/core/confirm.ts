/** A question with two answers: the action, or "Cancel" (a dismissal counts as that). */
export interface Question {
  title: string;
  message?: string;
  action: string;
}

type Ask = (question: Question) => Promise<boolean>;

let ask: Ask | null = null;

/** The layer that draws dialogs lends its question to the services below it. */
export function setConfirm(next: Ask | null) {
  ask = next;
}

/** False while nothing can ask: what needs a yes does not happen without one. */
export const askConfirm = async (question: Question) => (ask ? ask(question) : false);
