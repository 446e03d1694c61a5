import * as v from 'valibot';
import { statusOf } from '~/core/model/apiError';
import { isBridgedSession } from '~/core/model/ids';
import { get } from '~/core/net/call';
import { currentServerBase } from '~/core/servers/serverBase';
import { cachedByKey } from '~/lib/async/cached';
import { flag, flags, maybe, unlessFalse, validItems } from '~/lib/data/fields';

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

const features = cachedByKey(async () => {
  try {
    return await get('/features', localFeatures);
  } catch (error) {
    // An older server, which has none of them.
    if (statusOf(error) === 404) return v.parse(localFeatures, {});
    throw error;
  }
});

/** The current server's features for the phone's chats, fetched once. A failure is no "no": it rejects. */
async function offers(feature: LocalFeature): Promise<boolean> {
  const base = currentServerBase();
  return base !== '' && (await features.get(base))[feature];
}

export const hasLocalChats = () => offers('local_chats');
export const hasLocalSettings = () => offers('local_settings');
export const hasLocalBackup = () => offers('local_backup');
export const hasLocalFull = () => offers('local_full');

const chatSettings = v.looseObject({});

const localChats = v.object({
  /** Required: without it, the companion would be told that there are none. */
  chats: validItems(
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

/** By server: whether it keeps the settings of the phone's chats, and new titles for them; undefined while it is asked. */
const support = new Map<string, { keeps: boolean; names: boolean } | undefined>();

/** Asks the current server once what it does for the phone's chats. */
export async function learnLocalSupport(): Promise<void> {
  const base = currentServerBase();
  if (support.has(base)) return;
  support.set(base, undefined);
  try {
    const keeps = await hasLocalChats();
    support.set(base, { keeps, names: keeps && (await fetchLocalChats()).names === true });
  } catch {
    support.delete(base);
  }
}

/** What the current server does for the phone's chats; undefined until it has said so. */
export const supportNow = () => support.get(currentServerBase());

/** Whether a conversation can be given a new title. */
export const canRename = (session: string) => !isBridgedSession(session) || supportNow()?.names === true;
