/** However the address spells it: the shell decodes a path before it looks at it. */
function isServedByShell(url: string): boolean {
  if (!URL.canParse(url, location.href)) return false;
  const { pathname } = new URL(url, location.href);
  const decoded = pathname.replace(/%([0-9a-f]{2})/gi, (_, hex) => String.fromCharCode(Number.parseInt(hex, 16)));
  return /^\/+_capacitor_/i.test(decoded);
}

/**
 * Opens a tab without an opener or referrer. The phone's own files are refused: the shell serves them under the app's
 * origin, so a saved HTML file would run as the app.
 */
export function openTab(url: string): void {
  if (!isServedByShell(url)) window.open(url, '_blank', 'noopener,noreferrer');
}
