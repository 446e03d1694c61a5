import { agents } from './es/agents';
import { bridges } from './es/bridges';
import { composer } from './es/composer';
import { conversation } from './es/conversation';
import { devices } from './es/devices';
import { lists } from './es/lists';
import { maps } from './es/maps';
import { media } from './es/media';
import { newChat } from './es/newChat';
import { organiser } from './es/organiser';
import { people } from './es/people';
import { settings } from './es/settings';
import { shared } from './es/shared';
import { speech } from './es/speech';
import { threadMenu } from './es/threadMenu';
import { watching } from './es/watching';

/** The app’s texts in one language; what it lacks is shown in English. */
export const es = {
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
