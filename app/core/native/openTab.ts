import { isShellFileUrl } from './webAddress';

/** Opens a tab without an opener or referrer. A file of the phone is refused: an HTML file would run as the app. */
export function openTab(url: string): void {
  if (!isShellFileUrl(url)) window.open(url, '_blank', 'noopener,noreferrer');
}
