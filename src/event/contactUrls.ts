/** The organiser's number, as a phone dials it; null when there is nothing to dial. */
export function phoneUrl(phone: string | null | undefined): string | null {
  const digits = (phone ?? '')
    .replace(/^(\s*\+.*?)\(0\)/, '$1')
    .replace(/[^\d+*]/g, '')
    .replace(/(?!^)\+/g, '')
    // +27 082 …, and 27 82 … as WhatsApp's links have it.
    .replace(/^(\+|00)?270?(?=[1-9]\d{8})/, '+27')
    // Of "082 555 0123 / 083 555 0123" the first one.
    .replace(/^(0[1-9]\d{8}|\+27\d{9}).+/, '$1');
  return /\d{3}/.test(digits) ? `tel:${digits}` : null;
}

/** One plain address and nothing after it: no further recipients, subject or text. */
export function mailtoUrl(email: string | null | undefined): string | null {
  const [, name, host] = /^([^\s@<>,;:"]+)@([\w.-]+\.\w+)$/.exec(email?.trim() ?? '') ?? [];
  return name ? `mailto:${encodeURIComponent(name)}@${host}` : null;
}
