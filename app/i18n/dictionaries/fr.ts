import { agents } from './fr/agents';
import { bridges } from './fr/bridges';
import { composer } from './fr/composer';
import { conversation } from './fr/conversation';
import { devices } from './fr/devices';
import { lists } from './fr/lists';
import { maps } from './fr/maps';
import { media } from './fr/media';
import { newChat } from './fr/newChat';
import { organiser } from './fr/organiser';
import { people } from './fr/people';
import { settings } from './fr/settings';
import { shared } from './fr/shared';
import { speech } from './fr/speech';
import { threadMenu } from './fr/threadMenu';
import { watching } from './fr/watching';

/** The app’s texts in one language; what it lacks is shown in English. */
export const fr = {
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
