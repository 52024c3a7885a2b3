/** Returns a `tel:` URL for the organiser's number, or null if it can't be dialled. */
export function phoneUrl(phone: string | null | undefined): string | null {
  const digits = (phone ?? '')
    .replace(/^(\s*\+.*?)\(0\)/, '$1')
    .replace(/[^\d+*]/g, '')
    .replace(/(?!^)\+/g, '')
    // Accept "+27 082 …" and "27 82 …", the format of WhatsApp links.
    .replace(/^(\+|00)?270?(?=[1-9]\d{8})/, '+27')
    // Keep only the first of several numbers ("082 555 0123 / 083 555 0123").
    .replace(/^(0[1-9]\d{8}|\+27\d{9}).+/, '$1');
  return /\d{3}/.test(digits) ? `tel:${digits}` : null;
}

/** Returns a `mailto:` URL for a single address. Rejects additional recipients, subjects and texts. */
export function mailtoUrl(email: string | null | undefined): string | null {
  const [, name, host] = /^([^\s@<>,;:"]+)@([\w.-]+\.\w+)$/.exec(email?.trim() ?? '') ?? [];
  return name ? `mailto:${encodeURIComponent(name)}@${host}` : null;
}
