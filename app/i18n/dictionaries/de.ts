import { agents } from './de/agents';
import { bridges } from './de/bridges';
import { composer } from './de/composer';
import { conversation } from './de/conversation';
import { devices } from './de/devices';
import { lists } from './de/lists';
import { maps } from './de/maps';
import { media } from './de/media';
import { newChat } from './de/newChat';
import { organiser } from './de/organiser';
import { people } from './de/people';
import { settings } from './de/settings';
import { shared } from './de/shared';
import { speech } from './de/speech';
import { threadMenu } from './de/threadMenu';
import { watching } from './de/watching';

/** The app’s texts in one language; what it lacks is shown in English. */
export const de = {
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
