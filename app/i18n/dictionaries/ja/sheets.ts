import { composer } from './sheets/composer';
import { conversation } from './sheets/conversation';
import { frame } from './sheets/frame';
import { lists } from './sheets/lists';
import { newChat } from './sheets/newChat';
import { shared } from './sheets/shared';
import { speech } from './sheets/speech';
import { threadMenu } from './sheets/threadMenu';

/** What sheets, menus and players say, whose code loads on first use. */
export const sheets = {
  ...composer,
  ...conversation,
  ...frame,
  ...lists,
  ...newChat,
  ...shared,
  ...speech,
  ...threadMenu,
};
