import { isShellFileUrl } from './bridge';

/** Whether an address from outside may be linked, framed or loaded. Any other could run code in the app, or read its files. */
export const isWebAddress = (url: string) => /^https?:\/\//i.test(url) && !isShellFileUrl(url);
