import { agents } from './en/agents';
import { bridges } from './en/bridges';
import { composer } from './en/composer';
import { conversation } from './en/conversation';
import { devices } from './en/devices';
import { lists } from './en/lists';
import { maps } from './en/maps';
import { media } from './en/media';
import { newChat } from './en/newChat';
import { organiser } from './en/organiser';
import { people } from './en/people';
import { settings } from './en/settings';
import { shared } from './en/shared';
import { speech } from './en/speech';
import { threadMenu } from './en/threadMenu';
import { watching } from './en/watching';

/** The English texts, by key. Every key of the app stands here; the other languages may still lack some. */
export const en = {
  ...shared,
  ...conversation,
  ...composer,
  ...speech,
  ...devices,
  ...lists,
  ...newChat,
  ...threadMenu,
  ...settings,
  ...media,
  ...bridges,
  ...people,
  ...organiser,
  ...maps,
  ...watching,
  ...agents,
};
