import * as v from 'valibot';
import { callParsed, changeParsed, fireAndForget, listen, registerNativePlugin, succeeds } from '~/core/device/bridge';
import { pageHook } from '~/core/native/pageHooks';
import { flag, maybe, orNull, text, unlessFalse } from '~/lib/data/fields';
import { sleep, steadyNow } from '~/lib/time';

const toneSound = orNull(v.string());

const phoneSpeech = v.pipe(
  v.object({
    /** The phone speaks replies. */
    enabled: flag,
    running: flag,
    playing: maybe(v.boolean()),
    speaking: flag,
    /** The server whose replies it speaks. */
    owner: text,
    /** The address that the phone's speech listens on, empty while it starts. */
    listening: text,
    port: maybe(v.number()),
    watchingMic: unlessFalse,
    /** Whether replies wait during meetings: "on", "denied" or another word. */
    calendar: text,
    quietReplies: maybe(v.boolean()),
    /** False while the app may not see the phone's Do Not Disturb. */
    quietAccess: maybe(v.boolean()),
    /** The phone's own sound that is chosen for a kind of tone. */
    toneSounds: maybe(v.object({ alert: toneSound, people: toneSound })),
  }),
  v.transform(({ speaking, playing = speaking, ...status }) => ({ ...status, playing })),
);

/** The status of the phone's own speech. Older shells omit some fields. */
export type SpeechStatus = v.InferOutput<typeof phoneSpeech>;

type ToneKind = 'alert' | 'people';

interface SpeechPlugin {
  status(): Promise<unknown>;
  settle(request: { ms: number }): Promise<unknown>;
  sample(request: { voice: string; text: string; fallback?: string }): Promise<unknown>;
  stopSample(): Promise<unknown>;
  setEnabled(request: { enabled: boolean }): Promise<unknown>;
  setCalendar(request: { enabled: boolean }): Promise<unknown>;
  setQuietReplies(request: { enabled: boolean }): Promise<unknown>;
  openQuietAccess(): Promise<unknown>;
  askQuietAccess(): Promise<unknown>;
  pickToneSound(request: { kind: ToneKind; title: string }): Promise<unknown>;
  clearToneSound(request: { kind: ToneKind }): Promise<unknown>;
}

const plugin = registerNativePlugin<SpeechPlugin>('Speech');

const statusOf = (ask: () => Promise<unknown>) => callParsed(null, phoneSpeech, ask);

export async function speechStatus(): Promise<SpeechStatus | null> {
  const fake = pageHook('__fakeSpeechStatus');
  return fake ? v.parse(phoneSpeech, await fake()) : statusOf(() => plugin.status());
}

/** Waits between two looks at the speech. The shell is on time in a hidden page, too, but may come back at once. */
export async function settleSpeech(ms: number): Promise<void> {
  const end = steadyNow() + ms;
  await succeeds(() => plugin.settle({ ms }));
  const leftMs = end - steadyNow();
  if (leftMs > 0) await sleep(leftMs);
}

/** The phone begins to speak. */
export const onSpeechSounding = (listener: () => void) => listen('Speech', 'sounding', v.unknown(), () => listener());

/** Lets the phone say a text in a voice; false where the page has to do it. */
export const sampleVoice = (voice: string, text: string, fallback?: string) =>
  succeeds(() => plugin.sample({ voice, text, fallback }));

export const stopVoiceSample = () => fireAndForget(() => plugin.stopSample());

/** Whether replies are spoken on this phone. */
export const setPhoneSpeech = (enabled: boolean) => changeParsed(phoneSpeech, () => plugin.setEnabled({ enabled }));

/** Whether replies wait while the user is in a meeting. */
export const setSpeechCalendar = (enabled: boolean) => changeParsed(phoneSpeech, () => plugin.setCalendar({ enabled }));

/** Whether replies wait while the phone is on silent. */
export const setQuietReplies = (enabled: boolean) =>
  changeParsed(phoneSpeech, () => plugin.setQuietReplies({ enabled }));

/** Lets the user choose one of the phone's sounds for a kind of tone. */
export const pickToneSound = (kind: ToneKind, title: string) => statusOf(() => plugin.pickToneSound({ kind, title }));
export const clearToneSound = (kind: ToneKind) => statusOf(() => plugin.clearToneSound({ kind }));

/** Opens the phone's page where apps may see Do Not Disturb. */
export const openQuietAccess = () => fireAndForget(() => plugin.openQuietAccess());
export const askQuietAccess = () => fireAndForget(() => plugin.askQuietAccess());
