import { listen, mirror, registerNativePlugin } from '~/core/native/bridge';
import { buzz } from '~/core/native/haptics';
import { field, unlessFalse } from '~/lib/data/fields';

const headerLength = 120;

interface HeaderPlugin {
  header(header: { text: string }): Promise<unknown>;
  mic(state: { on: boolean }): Promise<unknown>;
}

const plugin = registerNativePlugin<HeaderPlugin>('Screen');
const mirrorHeader = mirror((text: string) => plugin.header({ text }));

/** The title over what the shell shows. */
export const setNativeHeader = (text: string) => mirrorHeader(text.trim().slice(0, headerLength));

/** Shows in the shell that the mic is open. The phone buzzes when it opens. */
export const setNativeMicOn = mirror((on: boolean) => {
  if (on) buzz('mic');
  return plugin.mic({ on });
});

const next = field('next', unlessFalse);

/** A swipe on the shell's screen, to the next thread or to the one before. */
export const onThreadSwipe = (listener: (next: boolean) => void) => listen('Screen', 'threadSwipe', next, listener);
