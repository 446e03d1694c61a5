import type { Subject } from './subject';
import { account } from './subjects/account';
import { conversation } from './subjects/conversation';
import { dashboard } from './subjects/dashboard';
import { dictation } from './subjects/dictation';
import { files } from './subjects/files';
import { follow } from './subjects/follow';
import { language } from './subjects/language';
import { news } from './subjects/news';
import { pairing } from './subjects/pairing';
import { relay } from './subjects/relay';
import { sessions } from './subjects/sessions';
import { shellSignins } from './subjects/shellSignins';
import { speech } from './subjects/speech/speech';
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
];
