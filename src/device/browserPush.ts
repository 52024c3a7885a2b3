/** Notifications that an open web page shows through the browser. Phones use push messages instead. */
export const browserPush = {
  isOn: () => false,
  /** Requests the permission if it is undecided. Returns false if it was refused or isn't supported. */
  turnOn: async () => false,
  turnOff() {},
  show(_title: string, _options: { body: string; tag: string; data: Record<string, unknown> }) {},
};
