import { HttpError } from '../../http/answers';
import { get, post } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';

interface Output {
  name: string;
  label: string;
  available: boolean;
  why?: string;
}

const defaultOutput = 'phone';

type ChannelOutput = { current: string; next: string; default: string; overridden: boolean; options: Output[] };

/** Where one channel plays, and where it could. */
export function outputOf(server: StandIn, channel: string): ChannelOutput {
  const { options, chosen } = server.state(audioOutputs);
  const name = chosen.get(channel);
  return {
    current: name ?? defaultOutput,
    next: name ?? 'default',
    default: defaultOutput,
    overridden: !!name,
    options,
  };
}

/** Where speech and music play. */
export const audioOutputs = defineSubject({
  state: () => ({
    options: [{ name: defaultOutput, label: 'Phone', available: true }] as Output[],
    /** The user's choice for each channel; absent for the default. */
    chosen: new Map<string, string>(),
  }),
  routes({ options, chosen }, server) {
    const channel = (name: string) => outputOf(server, name);
    return [
      get('/audio/targets', () => ({ channels: { speech: channel('speech'), music: channel('music') } })),
      post('/audio/target', ({ body }) => {
        const name = String(body.channel);
        const output = options.find((option) => option.name === body.target && option.available);
        if (output) chosen.set(name, output.name);
        else if (body.target === null) chosen.delete(name);
        else throw new HttpError(409, 'that output is not available');
        return channel(name);
      }),
    ];
  },
  samples: ({ options }) =>
    options.push(
      { name: 'desk', label: 'Desk speakers', available: true },
      { name: 'device:kitchen', label: 'Kitchen tablet', available: true },
      { name: 'device:tv', label: 'Living-room TV', available: false, why: 'Switched off' },
    ),
});
