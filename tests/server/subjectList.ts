import type { Subject } from './subject';
import { account } from './subjects/account';
import { agenda } from './subjects/agenda';
import { alerts } from './subjects/alerts';
import { backgroundAgents } from './subjects/backgroundAgents';
import { bridges } from './subjects/bridges/bridges';
import { phoneChatSettings } from './subjects/bridges/phoneChatSettings';
import { composer } from './subjects/composer';
import { contacts } from './subjects/contacts';
import { conversation } from './subjects/conversation';
import { dashboard } from './subjects/dashboard';
import { devices } from './subjects/devices/devices';
import { dictation } from './subjects/dictation';
import { documents } from './subjects/documents/documents';
import { orgListen } from './subjects/documents/orgListen';
import { files } from './subjects/files';
import { follow } from './subjects/follow';
import { language } from './subjects/language';
import { discoverMusic } from './subjects/library/discover';
import { library } from './subjects/library/library';
import { mediaPeople } from './subjects/library/mediaPeople';
import { mediaSearch } from './subjects/library/mediaSearch';
import { podcasts } from './subjects/library/podcasts';
import { lists } from './subjects/lists';
import { messageActions } from './subjects/messageActions';
import { artists } from './subjects/music/artists';
import { music } from './subjects/music/player';
import { newChat } from './subjects/newChat';
import { news } from './subjects/news';
import { pairing } from './subjects/pairing';
import { patterns } from './subjects/patterns';
import { practice } from './subjects/practice/practice';
import { readReceipts } from './subjects/readReceipts';
import { relay } from './subjects/relay';
import { rooms } from './subjects/rooms';
import { search } from './subjects/search';
import { searchExtras } from './subjects/searchExtras';
import { agents } from './subjects/serverAdmin/agents';
import { models } from './subjects/serverAdmin/models';
import { personas } from './subjects/serverAdmin/personas';
import { presets } from './subjects/serverAdmin/presets';
import { prompts } from './subjects/serverAdmin/prompts';
import { services } from './subjects/serverAdmin/services';
import { sessions } from './subjects/sessions';
import { personal } from './subjects/settings/personal';
import { preferences } from './subjects/settings/preferences';
import { retention } from './subjects/settings/retention';
import { watchAccounts } from './subjects/settings/watchAccounts';
import { shellSignins } from './subjects/shellSignins';
import { musicBedSettings } from './subjects/speech/musicBed';
import { musicLog } from './subjects/speech/musicLog';
import { audioOutputs } from './subjects/speech/outputs';
import { speech } from './subjects/speech/speech';
import { voices } from './subjects/speech/voices';
import { stories } from './subjects/stories';
import { terminal } from './subjects/terminal';
import { capacity } from './subjects/threadTools/capacity';
import { filing } from './subjects/threadTools/filing';
import { holds } from './subjects/threadTools/holds';
import { related } from './subjects/threadTools/related';
import { repository } from './subjects/threadTools/repository';
import { tags } from './subjects/threadTools/tags';
import { threadSpeech } from './subjects/threadTools/threadSpeech';
import { tidy } from './subjects/tidy';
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
  follow,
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
  agenda,
  searchExtras,
  stories,
  newChat,
  documents,
  orgListen,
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
];
