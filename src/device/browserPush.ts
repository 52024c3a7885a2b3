/** Notices that an open page shows outside itself; phones have push messages instead. */
export const browserPush = {
  isOn: () => false,
  /** Asks for the permission when it is open; false when it is refused or there are no such notices. */
  turnOn: async () => false,
  turnOff() {},
  show(_title: string, _options: { body: string; tag: string; data: Record<string, unknown> }) {},
};
