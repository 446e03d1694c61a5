import { listen, mirror, registerNativePlugin } from '~/core/device/bridge';
import { buzz } from '~/core/native/haptics';
import { field, filledText, unlessFalse } from '~/lib/data/fields';
import { cut } from '~/lib/text';

const headerLength = 120;

export interface NativeNotice {
  text: string;
  session: string;
}

interface HeaderPlugin {
  header(header: { text: string }): Promise<unknown>;
  mic(state: { on: boolean }): Promise<unknown>;
  notice(notices: NativeNotice & { items: NativeNotice[]; open: string }): Promise<unknown>;
}

const plugin = registerNativePlugin<HeaderPlugin>('Screen');
const mirrorHeader = mirror((text: string) => plugin.header({ text }));

/** The title over what the shell shows. */
export const setNativeHeader = (text: string) => mirrorHeader(cut(text.trim(), headerLength));

/** Shows in the shell that the mic is open. The phone buzzes when it opens. */
export const setNativeMicOn = mirror((on: boolean) => {
  if (on) buzz('mic');
  return plugin.mic({ on });
});

const next = field('next', unlessFalse);

/** A swipe on the shell's screen, to the next thread or to the one before. */
export const onThreadSwipe = (listener: (next: boolean) => void) => listen('Screen', 'threadSwipe', next, listener);

const mirrorNotices = mirror(({ items, open }: { items: NativeNotice[]; open: string }) => {
  const { text, session } = items[0] ?? { text: '', session: '' };
  return plugin.notice({ text, session, items, open });
});

/** Shows the newest notices in the shell, and tells it which thread is open. */
export const setNativeNotices = (items: NativeNotice[], open = '') => mirrorNotices({ items, open });

export const onNoticeTap = (listener: (session: string) => void) =>
  listen('Screen', 'noticeTap', field('session', filledText), listener);
