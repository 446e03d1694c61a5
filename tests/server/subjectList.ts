import type { Subject } from './subject';
import { account } from './subjects/account';
import { agenda } from './subjects/agenda';
import { alerts } from './subjects/alerts';
import { ask } from './subjects/ask';
import { backgroundAgents } from './subjects/backgroundAgents';
import { bridges } from './subjects/bridges';
import { composer } from './subjects/composer';
import { contacts } from './subjects/contacts';
import { conversation } from './subjects/conversation';
import { dashboard } from './subjects/dashboard';
import { dictation } from './subjects/dictation';
import { files } from './subjects/files';
import { follow } from './subjects/follow';
import { language } from './subjects/language';
import { lists } from './subjects/lists';
import { messageActions } from './subjects/messageActions';
import { news } from './subjects/news';
import { pairing } from './subjects/pairing';
import { patterns } from './subjects/patterns';
import { readReceipts } from './subjects/readReceipts';
import { relay } from './subjects/relay';
import { rooms } from './subjects/rooms';
import { search } from './subjects/search';
import { searchExtras } from './subjects/searchExtras';
import { sessions } from './subjects/sessions';
import { shellSignins } from './subjects/shellSignins';
import { musicBedSettings } from './subjects/speech/musicBed';
import { musicLog } from './subjects/speech/musicLog';
import { audioOutputs } from './subjects/speech/outputs';
import { speech } from './subjects/speech/speech';
import { voices } from './subjects/speech/voices';
import { stories } from './subjects/stories';
import { capacity } from './subjects/threadTools/capacity';
import { filing } from './subjects/threadTools/filing';
import { holds } from './subjects/threadTools/holds';
import { related } from './subjects/threadTools/related';
import { repository } from './subjects/threadTools/repository';
import { tags } from './subjects/threadTools/tags';
import { threadSpeech } from './subjects/threadTools/threadSpeech';
import { tidy } from './subjects/tidy';
import { unscripted } from './subjects/unscripted';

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
  alerts,
  agenda,
  searchExtras,
  stories,
  ask,
];
