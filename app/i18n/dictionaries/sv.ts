import { agents } from './sv/agents';
import { bridges } from './sv/bridges';
import { composer } from './sv/composer';
import { conversation } from './sv/conversation';
import { devices } from './sv/devices';
import { lists } from './sv/lists';
import { maps } from './sv/maps';
import { media } from './sv/media';
import { newChat } from './sv/newChat';
import { organiser } from './sv/organiser';
import { people } from './sv/people';
import { settings } from './sv/settings';
import { shared } from './sv/shared';
import { speech } from './sv/speech';
import { threadMenu } from './sv/threadMenu';
import { watching } from './sv/watching';

/** The app’s texts in one language; what it lacks is shown in English. */
export const sv = {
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
