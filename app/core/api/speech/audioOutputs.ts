import * as v from 'valibot';
import { type CallOptions, get, recordAfter, save } from '~/core/api/call';
import { flag, id, list, maybe, number, text, texts, unlessFalse } from '~/lib/data/fields';

const houseSpeaker = v.object({ id, label: text, on: flag, volume: number, connected: unlessFalse });

/** The output for one kind of audio. */
export const audioOutput = v.object({
  /** `current` is playing now, `next` is selected, `default` applies without a selection. */
  ...texts('current', 'next', 'default'),
  /** The user has chosen an output in place of the default. */
  overridden: flag,
  options: list(v.object({ name: v.string(), ...texts('label', 'why'), available: unlessFalse })),
  /** The speakers of the house; null when their system does not answer. */
  rooms: maybe(v.nullable(list(houseSpeaker))),
});
export type AudioOutput = v.InferOutput<typeof audioOutput>;
export type HouseSpeaker = v.InferOutput<typeof houseSpeaker>;

const channels = v.object({ speech: maybe(audioOutput), music: maybe(audioOutput) });
const audioTargets = v.object({ channels: v.fallback(channels, {}) });

export const fetchAudioTargets = (options?: CallOptions) => get('/audio/targets', audioTargets, options);

/** Null goes back to the default. */
export const setAudioTarget = (channel: 'speech' | 'music', target: string | null, at: string) =>
  recordAfter(
    save('/audio/target', { channel, target }, audioOutput, { at }),
    ({ current, options }) => current || options.length,
    async () => (await fetchAudioTargets({ at })).channels[channel],
    (output) => ({ ...output, next: target ?? 'default', overridden: target !== null }),
  );
