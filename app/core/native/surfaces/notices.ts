/*
 * Mirrors the app's notices to the shell's screen and passes the session of a tapped notice back
 * to a listener.
 */
import { listen, mirror, registerNativePlugin } from '~/core/native/bridge';
import { field, filledText } from '~/lib/data/fields';

export interface NativeNotice {
  text: string;
  session: string;
}

interface NoticePlugin {
  notice(notices: NativeNotice & { items: NativeNotice[]; open: string }): Promise<unknown>;
}

const plugin = registerNativePlugin<NoticePlugin>('Screen');

const mirrorNotices = mirror(({ items, open }: { items: NativeNotice[]; open: string }) => {
  // The first item is also sent on its own beside the full list, so the caller must put the newest
  // first. An empty list sends empty strings here.
  const { text, session } = items[0] ?? { text: '', session: '' };
  return plugin.notice({ text, session, items, open });
});

/** Shows the newest notices in the shell, and tells it which thread is open. */
export const setNativeNotices = (items: NativeNotice[], open = '') => mirrorNotices({ items, open });

export const onNoticeTap = (listener: (session: string) => void) =>
  listen('Screen', 'noticeTap', field('session', filledText), listener);
