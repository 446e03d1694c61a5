import { useNavigate } from 'react-router';
import { dropNewsAbout, type News, tellLate } from '~/core/notices/newsList';
import { openPath } from '~/core/servers/serverBase';
import { useOutcomes } from '~/lib/async/lateFailure';
import { historyIndex } from '~/shell/nav/back/goBack';
import { pageSelector } from '~/shell/pageSelectors';

interface Way {
  path: string;
  state?: unknown;
  replace?: boolean;
  /**
   * What a notice says, if the user has gone on with something else: "The branch is ready". Without it they are told
   * nothing: the way was worth it only at that moment.
   */
  offer?: string;
}

const coveringPage = () => [...document.querySelectorAll(pageSelector.overlays)];

/** Whether somebody writes there, as opposed to turning a switch. */
const takesText = (field: Element) =>
  field.matches(
    'textarea, [contenteditable], input:not([type="checkbox"], [type="radio"], [type="range"], [type="file"])',
  );

/** Something that the user has begun, and whose outcome has to find them. */
export interface Followed {
  /** Whether the page that it began on still shows. */
  isOpen(): boolean;
  /** Whether the user has not gone on with anything else. Ask it before anything opens that would cover the next page. */
  isAwaited(): boolean;
  /** Call it when the user turns away from it, as by closing its sheet. */
  leave(): void;
  /** Call it when the user has closed what told how it went. */
  dismiss(): void;
  /** Says how it went in a notice, once the component that began it can't. */
  tellIfLeft(news: News): void;
  /** Takes the user there if they still wait for it. Whoever has gone on with something else is offered the way. */
  goTo(way: Way): void;
}

/**
 * Returns a function to call when the user begins something that takes a while. What follows from it belongs to the page:
 * the sheet, card or key that began it may vanish with the first half of the action. `about` names what can be tried
 * again, such as the words of a message. `whileShown` is for a sheet or key that stays there while it waits: whoever has
 * closed that has turned away from it. `own` selects what belongs to it: who writes there, or opens it, still waits.
 */
export function useFollow({ whileShown = false, own = '' } = {}): (about?: string) => Followed {
  const navigate = useNavigate();
  const outcomes = useOutcomes();
  const isOwn = (element: Element) => own !== '' && (element.closest(own) ?? element.querySelector(own)) !== null;
  return (about) => {
    if (about) dropNewsAbout(about);
    // Every page has an element of its own.
    const page = document.querySelector('main');
    const wasShown = outcomes.isShown();
    const [path, index] = [openPath(), historyIndex()];
    let hasLeft = false;
    const leave = () => {
      hasLeft = true;
    };
    const noteTyping = ({ target }: Event) => {
      if (!(target instanceof Element) || !takesText(target) || isOwn(target)) return;
      leave();
      document.removeEventListener('input', noteTyping, true);
    };
    document.addEventListener('input', noteTyping, true);
    const covered = coveringPage();
    // A menu or sheet that has been opened since.
    const isCovered = () => coveringPage().some((layer) => !covered.includes(layer) && !isOwn(layer));
    // The browser has the next page's address at once, while this page may stand there until that one has loaded.
    const isOpen = () => wasShown && page?.isConnected !== false && openPath() === path;
    const isAwaited = () =>
      isOpen() && historyIndex() === index && !hasLeft && !isCovered() && (!whileShown || outcomes.isShown());
    return {
      isOpen,
      isAwaited,
      leave,
      dismiss: () => outcomes.forget(''),
      tellIfLeft: (news) => outcomes.show('', () => tellLate({ about, ...news })),
      goTo({ path: to, state, replace, offer }) {
        if (isAwaited()) void navigate(to, { state, replace });
        else if (offer) tellLate({ about, text: offer, path: to, state, ready: true });
      },
    };
  };
}
