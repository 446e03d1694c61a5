import { agents } from './it/agents';
import { bridges } from './it/bridges';
import { composer } from './it/composer';
import { conversation } from './it/conversation';
import { devices } from './it/devices';
import { lists } from './it/lists';
import { maps } from './it/maps';
import { media } from './it/media';
import { newChat } from './it/newChat';
import { organiser } from './it/organiser';
import { people } from './it/people';
import { settings } from './it/settings';
import { shared } from './it/shared';
import { speech } from './it/speech';
import { threadMenu } from './it/threadMenu';
import { watching } from './it/watching';

/** The app’s texts in one language; what it lacks is shown in English. */
export const it = {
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
