import * as v from 'valibot';
import { get, type ServerOptions, save } from '~/core/net/call';
import { changesOver } from '~/core/net/routing/changesOver';
import { flag, id, list, maybe, number, text, texts, unlessFalse } from '~/lib/data/fields';

const houseSpeaker = v.object({ id, label: text, on: flag, volume: number, connected: unlessFalse });

/** The output for one kind of audio. */
export const audioOutput = v.pipe(
  v.object({
    /** `current` is playing now, `next` is selected, `default` applies without a selection. */
    ...texts('current', 'next', 'default'),
    /** The user has chosen an output in place of the default. */
    overridden: flag,
    options: list(v.object({ name: v.string(), ...texts('label', 'why'), available: unlessFalse })),
    /** The speakers of the house; null when their system does not answer. */
    rooms: maybe(v.nullable(list(houseSpeaker))),
  }),
  // For speech, a server may only tell which one it uses.
  v.transform((output) => {
    const { current, next, default: standard, overridden } = output;
    return { ...output, next: next || (overridden || current !== standard ? current : 'default') };
  }),
);
export type AudioOutput = v.InferOutput<typeof audioOutput>;
export type HouseSpeaker = v.InferOutput<typeof houseSpeaker>;

const channels = v.object({ speech: maybe(audioOutput), music: maybe(audioOutput) });
const audioTargets = v.object({ channels: v.fallback(channels, {}) });

const changes = changesOver<v.InferOutput<typeof audioTargets>>();

export const fetchAudioTargets = (options: ServerOptions) =>
  changes.read(options.server, () => get('/audio/targets', audioTargets, options));

/** The outputs as read, with what was chosen here since. */
export const useWithChosenOutputs = changes.useOver;

/** Null goes back to the default. Where it plays by then, only the server knows. */
export async function setAudioTarget(channel: 'speech' | 'music', target: string | null, server: string) {
  const choose = (output: AudioOutput) => ({ ...output, next: target ?? 'default', overridden: target !== null });
  const answer = await changes.make(
    server,
    ({ channels: { [channel]: output, ...others } }) => ({
      channels: { ...others, [channel]: output && choose(output) },
    }),
    () => save('/audio/target', { channel, target }, audioOutput, { server }),
  );
  if (answer.current || answer.options.length) return answer;
  return choose((await fetchAudioTargets({ server })).channels[channel] ?? answer);
}
