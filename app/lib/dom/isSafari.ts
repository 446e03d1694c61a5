/** Whether the page runs in Safari, or in any browser of an iPhone: they all have Safari's engine. */
export const isSafari = (): boolean => navigator.vendor.startsWith('Apple');
