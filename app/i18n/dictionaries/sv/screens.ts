import { agents } from './screens/agents';
import { bridges } from './screens/bridges';
import { devices } from './screens/devices';
import { maps } from './screens/maps';
import { media } from './screens/media';
import { organiser } from './screens/organiser';
import { people } from './screens/people';
import { search } from './screens/search';
import { settings } from './screens/settings';
import { watching } from './screens/watching';

/** What the other screens say. */
export const screens = {
  ...agents,
  ...bridges,
  ...devices,
  ...maps,
  ...media,
  ...organiser,
  ...people,
  ...search,
  ...settings,
  ...watching,
};
