import * as v from 'valibot';
import { readBlob } from '~/core/api/raw';
import { serverRecord } from '~/core/api/serverRecord';
import { post, recordAfter, type ServerOptions, slow } from '~/core/net/call';
import { isSameServer } from '~/core/net/routing/byServer';
import { serverOf } from '~/core/net/routing/threadServers';
import { serversInUse } from '~/core/servers/pairings';
import { flags, list, maybe, maybeNumbers, text, texts, unlessFalse } from '~/lib/data/fields';
import { fetchThinkingDefault } from './speechSettings';

const voice = v.object({
  name: v.string(),
  ...texts('label', 'provider', 'locale', 'gender', 'accent', 'language', 'sample'),
  /** Where it can speak: "phone", "server". */
  where: v.fallback(v.array(v.string()), ['phone']),
  /** False when it speaks slower than it is listened to. */
  live: unlessFalse,
  installed: unlessFalse,
  ...maybeNumbers('rtf', 'size_bytes'),
});
export type Voice = v.InferOutput<typeof voice>;

const voiceChoice = v.object({
  voices: list(voice),
  /** The chosen one; none is the default. */
  voice: maybe(v.string()),
  languages: list(
    v.object({
      ...texts('code', 'name'),
      accents: list(v.object({ ...texts('locale', 'name'), voices: list(voice) })),
    }),
  ),
});

const voiceSettings = v.object({
  ...voiceChoice.entries,
  /** Where speech is made: "phone" or "server". */
  mode: text,
  ...flags('can_phone', 'can_download'),
  providers: list(
    v.object({ id: v.string(), ...texts('status', 'error', 'licence'), ...maybeNumbers('progress', 'size_bytes') }),
  ),
});
export type VoiceSettings = v.InferOutput<typeof voiceSettings>;

const path = '/speech/voice';
const record = serverRecord(path, voiceSettings, ['voices']);

export const fetchVoiceSettings = record.fetch;

/** Has a server fetch a voice that it does not hold yet. */
export const downloadVoice = (voice: string, server: string) =>
  recordAfter(
    post(`${path}/download`, { voice }, voiceSettings, { server }),
    ({ voices }) => voices.length,
    () => fetchVoiceSettings({ server }),
  );

const saveVoice = (mode: string, voice: string | undefined, options: ServerOptions) =>
  record.change(
    { mode, voice },
    (now, told) => ({ ...now, mode, voice: told.voices ? told.voice : (voice ?? now.voice) }),
    options,
  );

const otherServerMs = 10_000;

/** Sets the voice on another server; false when it lacks the voice or does not answer soon. */
async function setVoiceAt(server: string, mode: string, voice?: string): Promise<boolean> {
  const options = { server, limitMs: otherServerMs };
  try {
    const there = voice ? await fetchVoiceSettings(options) : null;
    if (there && !(there.can_phone && there.voices.some(({ name }) => name === voice))) return false;
    await saveVoice(mode, voice, options);
    return true;
  } catch {
    return false;
  }
}

/** Sets the voice on every server in use, from the settings of one. `missing` names the others that did not take it. */
export async function setSpeechVoice(
  mode: string,
  voice: string | undefined,
  server: string,
): Promise<VoiceSettings & { missing?: string[] }> {
  const settings = await saveVoice(mode, voice, { server });
  const others = serversInUse().filter(({ base }) => !isSameServer(base, server));
  const taken = await Promise.all(others.map(({ base }) => setVoiceAt(base, mode, voice)));
  const missing = others.filter((_, index) => !taken[index]).map(({ name }) => name);
  return missing.length ? { ...settings, missing: missing.sort() } : settings;
}

/** The recorded sample of a server's voice, which can need a minute to make. */
export const fetchVoiceSample = (path: string, server: string) =>
  readBlob(path.startsWith('/') ? path : `/${path}`, undefined, server, slow.limitMs);

const sessionVoice = v.object({ ...voiceChoice.entries, default_voice: text });

const threadVoice = serverRecord('/session/voice', sessionVoice, ['voices']);

/** The voice that reads one thread. */
export const fetchSessionVoice = (session: string) => threadVoice.fetch({ session });
export const setSessionVoice = (session: string, voice: string | null) =>
  threadVoice.change({ voice }, (now, told) => ({ ...now, voice: told.voices ? told.voice : (voice ?? undefined) }), {
    session,
  });

/** `own`: the thread has its own choice. `enabled` is unknown after a return to the default that was only acknowledged. */
const threadThinking = serverRecord<{ enabled?: boolean; supported: boolean; own: boolean }>(
  '/session/thinking-speech',
  v.object(flags('enabled', 'supported', 'own')),
  ['supported'],
);

async function withDefault(session: string, asked: ReturnType<typeof threadThinking.fetch>) {
  const { enabled, ...thinking } = await asked;
  if (enabled !== undefined) return { ...thinking, enabled };
  // A server without a default reads no thinking aloud.
  const standard = await fetchThinkingDefault({ server: serverOf(session) }).catch(() => ({ enabled: false }));
  return { ...thinking, ...standard };
}

/** Whether the agent's thinking is read aloud in a thread. */
export const fetchThinkingSpeech = (session: string) => withDefault(session, threadThinking.fetch({ session }));
/** Null goes back to the default. */
export function setThinkingSpeech(session: string, enabled: boolean | null) {
  const own = enabled !== null;
  const change = threadThinking.change(
    { enabled },
    (now, told, read) => ({ ...now, enabled: enabled ?? (read.own ? undefined : read.enabled), own, ...told }),
    { session },
  );
  return withDefault(session, change);
}
