/** Copies through a temporary text field: pages without HTTPS have no Clipboard API. */
function copyViaSelection(text: string) {
  const field = document.createElement('textarea');
  field.value = text;
  const focused = document.activeElement as HTMLElement | null;
  field.style.position = 'fixed';
  field.style.opacity = '0';
  document.body.append(field);
  field.select();
  const copied = document.execCommand('copy');
  field.remove();
  // Return the keyboard focus to the button that was pressed.
  focused?.focus({ preventScroll: true });
  return copied;
}

export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return copyViaSelection(text);
  }
}

export async function pasteText(): Promise<string> {
  try {
    return await navigator.clipboard.readText();
  } catch {
    return '';
  }
}
