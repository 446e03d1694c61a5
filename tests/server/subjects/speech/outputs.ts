import { HttpError } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';

interface Output {
  name: string;
  label: string;
  available: boolean;
  why?: string;
}

const defaultOutput = 'phone';

/** Where speech and music play. */
export const audioOutputs = defineSubject({
  state: () => ({
    options: [{ name: defaultOutput, label: 'Phone', available: true }] as Output[],
    /** The user's choice for each channel; absent for the default. */
    chosen: new Map<string, string>(),
  }),
  routes({ options, chosen }) {
    const channel = (name: string) => ({
      current: chosen.get(name) ?? defaultOutput,
      default: defaultOutput,
      overridden: chosen.has(name),
      options,
    });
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
