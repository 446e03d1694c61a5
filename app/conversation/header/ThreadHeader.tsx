/*
 * Puts the thread page's top together: navigation menu, optional section bar, the thread's own bar
 * with its tips, and a corner key. One element with the menu spot and back key moves between the
 * two bars as the header opens and folds. Inside a bubble the navigation is left out, back opens
 * the full app, and the corner holds the bubble's menu instead of the fold key. Whether the header
 * is open comes in from the caller, which also supplies the toggle.
 */
import { ChevronDown, ChevronUp } from 'lucide-react';
import { useRef } from 'react';
import { LazyBubbleMenuKey } from '~/conversation/context/lazyPageParts';
import { useThreadPage } from '~/conversation/context/pageContext';
import { LazyThreadMenu } from '~/conversation/menu/LazyThreadMenu';
import { openInFullApp } from '~/core/native/notify/bubbles';
import { threadPath } from '~/core/net/links/threadLinks';
import { useTranslate } from '~/i18n/runtime';
import { useRootClass } from '~/lib/dom/classNames';
import { useStore } from '~/lib/store';
import { useBarsHidden } from '~/shell/bars/bars';
import { Corner } from '~/shell/bars/corners/Corner';
import { isBubble } from '~/shell/bubble/bubble';
import { BackButton } from '~/shell/nav/back/BackButton';
import { Nav } from '~/shell/nav/Nav';
import { Tip } from '~/shell/tips/Tip';
import { useTip } from '~/shell/tips/useTip';
import { SectionBar } from './SectionBar';
import { ThreadBar } from './ThreadBar';
import type { HeaderState } from './useHeaderState';
import './header.css';

/** The header's two tips, of which at most one shows. */
function useHeaderTips() {
  const { thread, row, sealed, arrival } = useThreadPage();
  const isWatched = useStore(thread.view, ({ watching }) => watching !== null);
  // Asks for a fresh arrival while the next line asks for the opposite, which is why the two tips
  // can't both apply. A thread with a contact is left out, since its name opens the person's card
  // instead of renaming.
  const [name, hideName, retireName] = useTip('mivora.chat.nameTip', 3, arrival.fresh && !sealed && !row?.contact);
  const [back, hideBack, retireBack] = useTip('mivora.backHoldTip', 2, !arrival.fresh && isWatched && !sealed);
  return {
    name: { shown: name, hide: hideName, retire: retireName },
    back: { shown: back, hide: hideBack, retire: retireBack },
  };
}

function LabelsToggle({ open, toggle }: Pick<HeaderState, 'open' | 'toggle'>) {
  const t = useTranslate();
  // Names what a tap will do, not the present state, which `aria-expanded` tells.
  const label = t(open ? 'thread.labelsCollapse' : 'thread.labelsExpand');
  // The capital letter matters: JSX would take a lowercase name for an HTML tag.
  const Chevron = open ? ChevronUp : ChevronDown;
  return (
    <button
      type="button"
      className="icon"
      data-testid="labels-toggle"
      aria-expanded={open}
      aria-label={label}
      title={label}
      onClick={toggle}
    >
      <Chevron size="1.1em" aria-hidden />
    </button>
  );
}

/** The top of the thread page: the section bar while open, the thread's own bar, and the key that folds them. */
export function ThreadHeader({ open, peeking, toggle }: HeaderState) {
  const t = useTranslate();
  const { session, title, openSheet } = useThreadPage();
  // Used for the hidden heading below, which gives the page its title while the bars are away and
  // nobody peeks.
  const barsHidden = useBarsHidden();
  // Aims the name tip, and also lets the thread bar measure how much room the title leaves for
  // badges. The tips read both refs through functions, because they are still empty during the
  // first render.
  const titleKey = useRef<HTMLButtonElement>(null);
  const backKey = useRef<HTMLSpanElement>(null);
  const tips = useHeaderTips();
  const inBubble = isBubble();
  // The other keys in this corner stand below the header's own.
  useRootClass('has-thread-keys', true);

  // Passed down to the title and face keys. The navigation menu gets just the retiring step as its
  // `onRename`.
  const rename = () => {
    tips.name.retire();
    openSheet({ name: 'action', action: 'rename' });
  };
  // Runs when the back key is held. Whoever has found the gesture needs no tip about it, so that
  // is retired along the way.
  const showOpenThreads = () => {
    tips.back.retire();
    openSheet({ name: 'openThreads' });
  };
  // Built once but placed in exactly one bar: the section bar while open, else the thread bar. A
  // second copy on screen would make `backKey` ambiguous and leave the tip without a clear target.
  const keys = (
    <span className="menu-stack">
      {!inBubble && <span className="menu-spot" aria-hidden />}
      <span ref={backKey} className="thread-back">
        <BackButton
          onHold={showOpenThreads}
          onTap={inBubble ? () => void openInFullApp(threadPath(session)) : undefined}
        />
      </span>
    </span>
  );
  return (
    <>
      {/* Outside both bars, so that an open menu survives when they change. */}
      {!inBubble && (
        <Nav
          current="chats"
          inside
          keyOnly
          chat={(close) => <LazyThreadMenu close={close} onRename={tips.name.retire} />}
          chatTitle={title}
        />
      )}
      {barsHidden && !peeking && <h1 className="visually-hidden" aria-label={title} />}
      {open && <SectionBar keys={keys} />}
      <ThreadBar open={open} keys={!open && keys} titleKey={titleKey} onRename={rename}>
        <div className="header-tips">
          {tips.name.shown && (
            <Tip name="name-tip" aim={() => titleKey.current} onClose={tips.name.hide} onNever={tips.name.retire}>
              {t('thread.nameTip')}
            </Tip>
          )}
          {tips.back.shown && (
            <Tip name="back-hold-tip" aim={() => backKey.current} onClose={tips.back.hide} onNever={tips.back.retire}>
              {t('thread.backHoldTip')}
            </Tip>
          )}
        </div>
      </ThreadBar>
      <Corner className="thread-keys">
        {inBubble ? <LazyBubbleMenuKey /> : <LabelsToggle open={open} toggle={toggle} />}
      </Corner>
    </>
  );
}
