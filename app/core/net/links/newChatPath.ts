import { withQuery } from '~/core/net/call';
import { serverKeyAt } from '~/core/net/routing/byServer';

interface Beginning {
  /** The address of the server that is to hold the chat; the current one by default. */
  server?: string | false;
  cwd?: string;
  agent?: string;
  tags?: string;
}

/** The page of a new chat. It names the server by its key, as another one may live at its address by the next reload. */
export const newChatPath = (chat: Beginning): string =>
  withQuery('/new', { ...chat, server: chat.server ? serverKeyAt(chat.server) : undefined });
