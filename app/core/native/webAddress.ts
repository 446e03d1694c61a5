/**
 * Whether the shell answers an address itself, with a file of the phone under the app's own origin. The path is
 * resolved and decoded first, as the shell does.
 */
export function isShellFileUrl(url: string): boolean {
  const base = 'https://app.invalid';
  if (!URL.canParse(url, base)) return false;
  const { pathname } = new URL(url, base);
  const decoded = pathname.replace(/%([0-9a-f]{2})/gi, (_, hex) => String.fromCharCode(Number.parseInt(hex, 16)));
  return /^\/+_capacitor_/i.test(decoded);
}

/** Whether an address from outside may be linked, framed or loaded. Any other could run code in the app, or read its files. */
export const isWebAddress = (url: string) => /^https?:\/\//i.test(url) && !isShellFileUrl(url);

/** Opens a tab without an opener or referrer. A file of the phone is refused: an HTML file would run as the app. */
export function openTab(url: string): void {
  if (!isShellFileUrl(url)) window.open(url, '_blank', 'noopener,noreferrer');
}
