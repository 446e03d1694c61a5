const openEvent = 'mivora:open-chat-menu';

/** Reopens the thread page's menu, for example when going back from one of its sheets. */
export const openChatMenu = () => window.dispatchEvent(new Event(openEvent));

export function onOpenChatMenu(open: () => void): () => void {
  window.addEventListener(openEvent, open);
  return () => window.removeEventListener(openEvent, open);
}
