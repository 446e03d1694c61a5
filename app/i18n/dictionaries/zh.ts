import { agents } from './zh/agents';
import { bridges } from './zh/bridges';
import { composer } from './zh/composer';
import { conversation } from './zh/conversation';
import { devices } from './zh/devices';
import { lists } from './zh/lists';
import { maps } from './zh/maps';
import { media } from './zh/media';
import { newChat } from './zh/newChat';
import { organiser } from './zh/organiser';
import { people } from './zh/people';
import { settings } from './zh/settings';
import { shared } from './zh/shared';
import { speech } from './zh/speech';
import { threadMenu } from './zh/threadMenu';
import { watching } from './zh/watching';

/** The app’s texts in one language; what it lacks is shown in English. */
export const zh = {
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
