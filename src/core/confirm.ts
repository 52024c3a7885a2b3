/** A question with two answers: the action, or "Cancel" (a dismissal counts as that). */
export interface ConfirmRequest {
  title: string;
  message?: string;
  action: string;
}

type ConfirmHandler = (question: ConfirmRequest) => Promise<boolean>;

let confirmHandler: ConfirmHandler | null = null;

/** The layer that draws dialogs lends its question to the services below it. */
export function setConfirmHandler(next: ConfirmHandler | null) {
  confirmHandler = next;
}

/** False while nothing can ask: what needs a yes does not happen without one. */
export const confirmAction = async (question: ConfirmRequest) =>
  confirmHandler ? confirmHandler(question) : false;
