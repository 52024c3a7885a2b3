/** Opens web pages in a new tab without a referrer. Other links open the device's own apps. */
export const openUrl = async (address: string) => {
  const link = document.createElement('a');
  link.href = address;
  link.rel = 'noopener noreferrer';
  if (/^https?:/i.test(address)) link.target = '_blank';
  link.click();
};

export const canOpenUrl = async (_address: string) => true;
