import { useNavigate } from 'react-router';
import { dropNewsAbout, type News, tellLate } from '~/core/notices/lateNews';
import { useOutcomes } from '~/lib/async/lateFailure';

interface Way {
  path: string;
  state?: unknown;
  replace?: boolean;
  /** What a notice says, if the user has gone on with something else: "The branch is ready". */
  offer: string;
}

/** Something that the user has begun, and whose outcome has to find them. */
export interface Followed {
  /** Whether the page that it began on still shows. */
  isOpen(): boolean;
  /** Whether the user has not gone on with anything else. */
  isAwaited(): boolean;
  /** Call it when the user turns away from it, as by closing its sheet. */
  leave(): void;
  /** Call it when the user has closed what told how it went. */
  dismiss(): void;
  /** Says how it went in a notice, once the component that began it can't. */
  tellIfLeft(news: News): void;
  /** Takes the user there if they still wait for it. Whoever has left or typed since is offered the way. */
  goTo(way: Way): void;
}

/**
 * Returns a function to call when the user begins something that takes a while. What follows from it belongs to the page:
 * the sheet, card or key that began it may vanish with the first half of the action. `about` names what can be tried
 * again, such as the words of a message.
 */
export function useFollow(): (about?: string) => Followed {
  const navigate = useNavigate();
  const outcomes = useOutcomes();
  return (about) => {
    if (about) dropNewsAbout(about);
    // Every page has an element of its own.
    const page = outcomes.isShown() ? document.querySelector('main') : null;
    let hasLeft = false;
    const gone = new AbortController();
    const leave = () => {
      hasLeft = true;
      gone.abort();
    };
    document.addEventListener('input', leave, { capture: true, signal: gone.signal });
    // The next page may still be loading while this one stands there.
    const onClick = ({ target }: Event) => target instanceof Element && target.closest('main a[href]') && leave();
    document.addEventListener('click', onClick, { capture: true, signal: gone.signal });
    window.addEventListener('popstate', leave, { signal: gone.signal });
    const isOpen = () => page?.isConnected === true;
    const isAwaited = () => isOpen() && !hasLeft;
    return {
      isOpen,
      isAwaited,
      leave,
      dismiss: () => outcomes.forget(''),
      tellIfLeft: (news) => outcomes.show('', () => tellLate({ about, ...news })),
      goTo({ path, state, replace, offer }) {
        if (isAwaited()) void navigate(path, { state, replace });
        else tellLate({ about, text: offer, path, state, ready: true });
      },
    };
  };
}
