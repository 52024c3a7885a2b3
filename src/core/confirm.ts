/** A dialog with an action and "Cancel". Dismissing it cancels. */
export interface ConfirmRequest {
  title: string;
  message?: string;
  action: string;
}

type ConfirmHandler = (request: ConfirmRequest) => Promise<boolean>;

let confirmHandler: ConfirmHandler | null = null;

/** Registers the dialog, so that layers below the UI can ask for confirmation. */
export function setConfirmHandler(next: ConfirmHandler | null) {
  confirmHandler = next;
}

/** Asks the user to confirm an action. Returns false if they cancel, or if no dialog is registered. */
export const confirmAction = async (request: ConfirmRequest) =>
  confirmHandler ? confirmHandler(request) : false;
