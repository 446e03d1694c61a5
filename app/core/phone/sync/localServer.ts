import * as v from 'valibot';
import { get } from '~/core/api/call';
import { flags, list, maybe, unlessFalse } from '~/core/api/fields';
import { currentServerBase } from '~/core/pairing/serverBase';

const localFeatures = v.object(
  flags(
    /** The server keeps the settings of the phone's chats like those of any conversation. */
    'local_chats',
    /** It says what the companion does with them. */
    'local_settings',
    /** It holds their messages. */
    'local_full',
  ),
);
type LocalFeature = keyof v.InferOutput<typeof localFeatures>;

const asked = new Map<string, Promise<v.InferOutput<typeof localFeatures>>>();

/** What the current server offers for the phone's chats. It is asked once; a failure counts as no, for this time. */
async function offers(feature: LocalFeature): Promise<boolean> {
  const base = currentServerBase();
  if (!base) return false;
  const answer = asked.get(base) ?? get('/features', localFeatures);
  asked.set(base, answer);
  try {
    return (await answer)[feature];
  } catch {
    if (asked.get(base) === answer) asked.delete(base);
    return false;
  }
}

export const hasLocalChats = () => offers('local_chats');
export const hasLocalSettings = () => offers('local_settings');
export const hasLocalFull = () => offers('local_full');

const chatSettings = v.looseObject({});

const localChats = v.object({
  chats: list(
    v.object({
      id: v.string(),
      gone: v.fallback(v.boolean(), false),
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
