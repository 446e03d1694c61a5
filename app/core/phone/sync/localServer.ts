import * as v from 'valibot';
import { get } from '~/core/api/call';
import { currentServerBase } from '~/core/pairing/serverBase';
import { cachedByKey } from '~/lib/async/cachedByKey';
import { flag, flags, list, maybe, unlessFalse } from '~/lib/data/fields';

const localFeatures = v.object(
  flags(
    /** The server keeps the settings of the phone's chats like those of any conversation. */
    'local_chats',
    /** It says what the companion does with them. */
    'local_settings',
    /** It holds their messages. */
    'local_full',
    /** It keeps backups of them. */
    'local_backup',
  ),
);
type LocalFeature = keyof v.InferOutput<typeof localFeatures>;

const fetchFeatures = () => get('/features', localFeatures);
const features = cachedByKey(fetchFeatures);

/** The current server's features for the phone's chats. Fetched once; a failure counts as "no" and is retried later. */
async function offers(feature: LocalFeature): Promise<boolean> {
  const base = currentServerBase();
  const offered = base ? await features.get(base).catch(() => null) : null;
  return offered?.[feature] ?? false;
}

export const hasLocalChats = () => offers('local_chats');
export const hasLocalSettings = () => offers('local_settings');
export const hasLocalBackup = () => offers('local_backup');
export const hasLocalFull = () => offers('local_full');

const chatSettings = v.looseObject({});

const localChats = v.object({
  chats: list(
    v.object({
      id: v.string(),
      gone: flag,
      /** False for a chat of another phone. */
      mine: unlessFalse,
      settings: v.fallback(chatSettings, {}),
    }),
  ),
  /** Chats may be given new titles on the server. */
  names: maybe(v.boolean()),
});

/** The phone's chats as the server knows them. */
export const fetchLocalChats = () => get('/local/chats', localChats);
export type ServerLocalChat = v.InferOutput<typeof localChats>['chats'][number];
