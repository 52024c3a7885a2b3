/** A dialog with an action and "Cancel". Dismissing it cancels. */
export interface ConfirmRequest {
  title: string;
  message?: string;
  action: string;
}

type ConfirmHandler = (question: ConfirmRequest) => Promise<boolean>;

let confirmHandler: ConfirmHandler | null = null;

/** Registers the dialog, so that layers below the UI can ask for confirmation. */
export function setConfirmHandler(next: ConfirmHandler | null) {
  confirmHandler = next;
}

/** Returns false if no dialog is registered. */
export const confirmAction = async (question: ConfirmRequest) =>
  confirmHandler ? confirmHandler(question) : false;
