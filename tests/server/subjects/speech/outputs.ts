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

/** A page that has been made a speaker. It is offered for speech, and is the default, while it listens. */
const browser: Output = { name: 'this browser', label: 'This browser', available: true };

type ChannelOutput = { current: string; next: string; default: string; overridden: boolean; options: Output[] };

/** Where one channel plays, and where it could. */
export function outputOf(server: StandIn, channel: string): ChannelOutput {
  const { options: fixed, chosen } = server.state(audioOutputs);
  const hasBrowser = channel === 'speech' && server.feed('speech').followers > 0;
  const options = hasBrowser ? [browser, ...fixed] : fixed;
  const standard = options[0]?.name ?? '';
  const name = options.find((option) => option.name === chosen.get(channel))?.name;
  return { current: name ?? standard, next: name ?? 'default', default: standard, overridden: !!name, options };
}

/** Whether a page that listens is to stay silent, because the user has chosen another output. */
export const speaksElsewhere = (server: StandIn) =>
  ![undefined, browser.name].includes(server.state(audioOutputs).chosen.get('speech'));

/** Where speech and music play. */
export const audioOutputs = defineSubject({
  state: () => ({
    options: [{ name: 'phone', label: 'Phone', available: true }] as Output[],
    /** The user's choice for each channel; absent for the default. */
    chosen: new Map<string, string>(),
  }),
  routes({ chosen }, server) {
    const channel = (name: string) => outputOf(server, name);
    return [
      get('/audio/targets', () => ({ channels: { speech: channel('speech'), music: channel('music') } })),
      post('/audio/target', ({ body }) => {
        const name = String(body.channel);
        const output = channel(name).options.find((option) => option.name === body.target && option.available);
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
