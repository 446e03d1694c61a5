import { useEffect, useEffectEvent } from 'react';
import { useNavigate } from 'react-router';
import { parseThreadLink, threadPath } from '~/core/net/links/threadLinks';
import { isAppPath } from '~/lib/text';

declare global {
  interface Window {
    /** The phone shell asks the page to show one of its own places. */
    __mivoraOpen?: (path: unknown) => boolean;
  }
}

type Press = Pick<MouseEvent, 'button' | 'metaKey' | 'ctrlKey' | 'shiftKey' | 'altKey'>;

/** Whether the user wants the browser to have a link: to open it in a new tab, or to save it. */
export const isForBrowser = ({ button, metaKey, ctrlKey, shiftKey, altKey }: Press): boolean =>
  button !== 0 || metaKey || ctrlKey || shiftKey || altKey;

/** The thread that a click leads to, unless the user wants the browser to have it. */
function clickedThread(event: MouseEvent): string | undefined {
  if (event.defaultPrevented || isForBrowser(event) || !(event.target instanceof Element)) return undefined;
  const link = event.target.closest<HTMLAnchorElement>('a[href]');
  return link ? parseThreadLink(link.href) : undefined;
}

/** Opens links to threads in the app, wherever they are clicked. */
export function ThreadLinkInterceptor() {
  const navigate = useNavigate();
  const go = useEffectEvent((path: string) => void navigate(path));

  useEffect(() => {
    const onClick = (event: MouseEvent) => {
      const thread = clickedThread(event);
      if (!thread) return;
      event.preventDefault();
      go(threadPath(thread));
    };
    window.__mivoraOpen = (path) => {
      if (typeof path !== 'string' || !isAppPath(path)) return false;
      go(path);
      return true;
    };
    document.addEventListener('click', onClick);
    return () => {
      document.removeEventListener('click', onClick);
      delete window.__mivoraOpen;
    };
  }, []);
  return null;
}
