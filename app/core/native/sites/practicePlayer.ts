import * as v from 'valibot';
import { hasPlugin, hasPluginMethod, listen, registerNativePlugin } from '~/core/device/bridge';
import { translate } from '~/i18n/runtime';
import { field, flag, maybe } from '~/lib/data/fields';

interface PracticePlugin {
  open(page: { url: string; title: string; done: string }): Promise<unknown>;
  watch(page: { url: string; title: string; sub: string; art: string; done: string }): Promise<unknown>;
  play(): Promise<unknown>;
  pause(): Promise<unknown>;
  seek(request: { position: number }): Promise<unknown>;
  show(): Promise<unknown>;
  hide(): Promise<unknown>;
  close(): Promise<unknown>;
  signedIn(request: { origin: string }): Promise<unknown>;
  signOut(request: { origin: string }): Promise<unknown>;
}

const plugin = registerNativePlugin<PracticePlugin>('PracticePlayer');

const playerState = v.object({
  state: maybe(v.string()),
  position: maybe(v.number()),
  duration: maybe(v.number()),
  shown: maybe(v.boolean()),
  ducked: maybe(v.boolean()),
});

/** A partial update of the player's state. */
type PracticePlayerState = v.InferOutput<typeof playerState>;

export const hasPracticePlayer = () => hasPlugin('PracticePlayer');
export const canWatchInPracticePlayer = () => hasPracticePlayer() && hasPluginMethod('PracticePlayer', 'watch');

const done = () => translate('media.practicePageDone');

/** The shell's player for pages that play their own media. Check `hasPracticePlayer` first: failures are not caught. */
export const practicePlayer = {
  open: (url: string, title: string) => plugin.open({ url, title, done: done() }),
  watch: (url: string, title: string, sub: string, art: string) => plugin.watch({ url, title, sub, art, done: done() }),
  play: () => plugin.play(),
  pause: () => plugin.pause(),
  seek: (position: number) => plugin.seek({ position }),
  show: () => plugin.show(),
  hide: () => plugin.hide(),
  close: () => plugin.close(),
  signedIn: async (origin: string) => v.parse(field('signedIn', flag), await plugin.signedIn({ origin })),
  signOut: (origin: string) => plugin.signOut({ origin }),
  onState: (listener: (state: PracticePlayerState) => void) => listen('PracticePlayer', 'state', playerState, listener),
};
