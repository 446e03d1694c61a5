import type { Subject } from './subject';
import { account } from './subjects/account/account';
import { pairing } from './subjects/account/pairing';
import { relay } from './subjects/account/relay';
import { shellSignins } from './subjects/account/shellSignins';
import { bridges } from './subjects/bridges/bridges';
import { phoneChatSettings } from './subjects/bridges/phoneChatSettings';
import { backgroundAgents } from './subjects/conversation/backgroundAgents';
import { composer } from './subjects/conversation/composer';
import { conversation } from './subjects/conversation/conversation';
import { files } from './subjects/conversation/files';
import { messageActions } from './subjects/conversation/messageActions';
import { newChat } from './subjects/conversation/newChat';
import { patterns } from './subjects/conversation/patterns';
import { devices } from './subjects/devices/devices';
import { terminal } from './subjects/devices/terminal';
import { dictation } from './subjects/dictation/dictation';
import { tidy } from './subjects/dictation/tidy';
import { documents } from './subjects/documents/documents';
import { organiser } from './subjects/documents/organiser';
import { orgListen } from './subjects/documents/orgListen';
import { shared } from './subjects/documents/shared';
import { discoverMusic } from './subjects/library/discover';
import { library } from './subjects/library/library';
import { mediaPeople } from './subjects/library/mediaPeople';
import { mediaSearch } from './subjects/library/mediaSearch';
import { podcasts } from './subjects/library/podcasts';
import { alerts } from './subjects/lists/alerts';
import { dashboard } from './subjects/lists/dashboard';
import { lists } from './subjects/lists/lists';
import { search } from './subjects/lists/search';
import { searchExtras } from './subjects/lists/searchExtras';
import { sessions } from './subjects/lists/sessions';
import { stories } from './subjects/lists/stories';
import { artists } from './subjects/music/artists';
import { music } from './subjects/music/player';
import { news } from './subjects/news';
import { contacts } from './subjects/people/contacts';
import { readReceipts } from './subjects/people/readReceipts';
import { rooms } from './subjects/people/rooms';
import { practice } from './subjects/practice/practice';
import { agents } from './subjects/serverAdmin/agents';
import { models } from './subjects/serverAdmin/models';
import { peopleAccess } from './subjects/serverAdmin/peopleAccess';
import { personas } from './subjects/serverAdmin/personas';
import { presets } from './subjects/serverAdmin/presets';
import { projectFolders } from './subjects/serverAdmin/projectFolders';
import { prompts } from './subjects/serverAdmin/prompts';
import { services } from './subjects/serverAdmin/services';
import { language } from './subjects/settings/language';
import { personal } from './subjects/settings/personal';
import { preferences } from './subjects/settings/preferences';
import { retention } from './subjects/settings/retention';
import { watchAccounts } from './subjects/settings/watchAccounts';
import { musicBedSettings } from './subjects/speech/musicBed';
import { musicLog } from './subjects/speech/musicLog';
import { audioOutputs } from './subjects/speech/outputs';
import { speech } from './subjects/speech/speech';
import { voices } from './subjects/speech/voices';
import { capacity } from './subjects/threadTools/capacity';
import { filing } from './subjects/threadTools/filing';
import { holds } from './subjects/threadTools/holds';
import { related } from './subjects/threadTools/related';
import { repository } from './subjects/threadTools/repository';
import { tags } from './subjects/threadTools/tags';
import { threadSpeech } from './subjects/threadTools/threadSpeech';
import { unscripted } from './subjects/unscripted';
import { watch } from './subjects/watch/watch';

/** Every subject of the stand-in server. Samples are filled in this order, and a later route or flag wins. */
export const subjects: Subject[] = [
  unscripted,
  pairing,
  relay,
  account,
  language,
  sessions,
  conversation,
  dashboard,
  shellSignins,
  news,
  dictation,
  tidy,
  speech,
  files,
  composer,
  musicBedSettings,
  musicLog,
  voices,
  patterns,
  audioOutputs,
  messageActions,
  holds,
  tags,
  filing,
  related,
  threadSpeech,
  repository,
  capacity,
  contacts,
  rooms,
  backgroundAgents,
  search,
  bridges,
  lists,
  readReceipts,
  music,
  artists,
  library,
  discoverMusic,
  podcasts,
  mediaPeople,
  mediaSearch,
  alerts,
  searchExtras,
  stories,
  newChat,
  documents,
  organiser,
  orgListen,
  shared,
  terminal,
  devices,
  phoneChatSettings,
  preferences,
  retention,
  personal,
  watchAccounts,
  watch,
  practice,
  agents,
  presets,
  personas,
  prompts,
  models,
  services,
  projectFolders,
  peopleAccess,
];
