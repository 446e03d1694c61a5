import { composer } from './first/composer';
import { conversation } from './first/conversation';
import { frame } from './first/frame';
import { lists } from './first/lists';
import { newChat } from './first/newChat';
import { shared } from './first/shared';
import { speech } from './first/speech';
import { threadMenu } from './first/threadMenu';

/** What the start, the lists, the conversation and a new chat show by themselves. */
export const first = {
  ...composer,
  ...conversation,
  ...frame,
  ...lists,
  ...newChat,
  ...shared,
  ...speech,
  ...threadMenu,
};
