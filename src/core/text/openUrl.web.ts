/** Web pages open beside the app and learn nothing about it; other links go to the device's own apps. */
export const openUrl = async (address: string) => {
  const link = document.createElement('a');
  link.href = address;
  link.rel = 'noopener noreferrer';
  if (/^https?:/i.test(address)) link.target = '_blank';
  link.click();
};

export const canOpenUrl = async (_address: string) => true;
