const openEvent = 'mivora:open-chat-menu';

/** Opens the menu of the thread page anew, for whoever steps back from one of its sheets. */
export const openChatMenu = () => window.dispatchEvent(new Event(openEvent));

export function onOpenChatMenu(open: () => void): () => void {
  window.addEventListener(openEvent, open);
  return () => window.removeEventListener(openEvent, open);
}
