import { agents } from './ja/agents';
import { bridges } from './ja/bridges';
import { composer } from './ja/composer';
import { conversation } from './ja/conversation';
import { devices } from './ja/devices';
import { lists } from './ja/lists';
import { maps } from './ja/maps';
import { media } from './ja/media';
import { newChat } from './ja/newChat';
import { organiser } from './ja/organiser';
import { people } from './ja/people';
import { settings } from './ja/settings';
import { shared } from './ja/shared';
import { speech } from './ja/speech';
import { threadMenu } from './ja/threadMenu';
import { watching } from './ja/watching';

/** The app’s texts in one language; what it lacks is shown in English. */
export const ja = {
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
