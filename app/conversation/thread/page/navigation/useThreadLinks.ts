import { useEffect } from 'react';
import { withQuery } from '~/core/api/call';
import { targetsStore } from '~/core/cache/lists';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { useStore } from '~/lib/store';
import { isBubble, withNewBubble } from '~/shell/bubble/bubble';
import { hasScreen } from '~/shell/nav/hasScreen';

/** The folders that chats were started in on this device, for those that the lists don't know yet. */
const cwdBySession = new Map<string, string>();

interface ThreadPlace {
  session: string;
  row: SessionRow | undefined;
  project: string | undefined;
  /** The working folder that the thread's stream reports. */
  liveCwd: string | null;
  /** The folder that the screen before started the thread in. */
  startedIn: string;
}

/** A thread's folder, and the addresses that depend on it. */
export function useThreadLinks({ session, row, project, liveCwd, startedIn }: ThreadPlace) {
  const places = useStore(targetsStore, (targets) => targets?.places);
  useEffect(() => {
    if (startedIn) cwdBySession.set(session, startedIn);
  }, [session, startedIn]);

  const place = places?.find(({ name }) => name === project) ?? places?.find(({ path }) => path === row?.cwd);
  const folder = place?.path || startedIn || cwdBySession.get(session);
  const cwd = liveCwd || row?.cwd || folder || '';
  const newChat = withQuery('/new', { cwd: folder });
  return {
    cwd,
    newChatTo: isBubble() ? withNewBubble(newChat) : newChat,
    docsLink: project && hasScreen('/docs') ? withQuery('/docs', { project, path: cwd || undefined, session }) : null,
  };
}
