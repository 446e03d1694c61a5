/** The keys that send, as they are printed on the user's keyboard. */
export const sendKeysText = (): string => {
  const device = navigator.platform || navigator.userAgent;
  return /Mac|iPhone|iPad/.test(device) ? '⌘+Enter' : 'Ctrl+Enter';
};
