/*
 * Renders the navigation menu as a panel over a scrim, with the sections in their shown order, the
 * parts supplied by the owner, and the remaining links. The menu can go away in two ways. Closing
 * it by the button, the scrim or a left swipe sets `closing`, and a timer then calls `onClosed`;
 * navigating calls `onClosed` in a transition, without that delay. The owner must unmount the menu
 * in `onClosed`, since nothing here hides it afterwards.
 */
import { X } from 'lucide-react';
import { Fragment, type ReactNode, startTransition, useEffect, useEffectEvent, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { Link } from 'react-router';
import { useAudioMode } from '~/core/device/switches';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { Mark, Wordmark } from '~/shell/brand';
import { useFocusInside } from '~/shell/focus/useFocusInside';
import { useDrag } from '~/shell/gestures/useDrag';
import { hasScreen } from '~/shell/nav/hasScreen';
import { useShownSections } from '~/shell/nav/menuOrder';
import type { Section } from '~/shell/nav/sections';
import { UpdateRow, useAppUpdate } from '~/shell/nav/updates/UpdateRow';
import { useScrimClose } from '~/shell/overlay/useScrimClose';
import { Key } from '~/shell/ui/Key';
import type { AppMenuProps } from './AppMenuContext';
import { MediaPart } from './MediaPart';
import { SectionTab } from './menuParts';
import { ThisChat } from './ThisChat';
import { type SectionNavigation, useSectionNavigation } from './useSectionNavigation';
import './menu.css';

/**
 * For a panel 300 px wide the long-swipe limit is 300 / 5 = 60 px. A swipe of 70 px closes at any
 * speed, one of 40 px closes if it took less than 250 ms, and one of exactly 30 px doesn't close,
 * because the comparisons are strict.
 */
const flickPx = 30;
const flickMs = 250;
/**
 * Stands in when the panel's width is 0. Without it the limit would be 0 px and the slightest left
 * movement would close the menu.
 */
const unknownWidthPx = 300;

/** Whether a finished left swipe closes the menu: it was long, or short and fast. */
const closesMenu = (dx: number, ms: number, width: number) =>
  -dx > (width || unknownWidthPx) / 5 || (-dx > flickPx && ms < flickMs);

/** Props for the menu's panel, which follows a left swipe and closes with it. */
function useSwipeToClose(shut: () => void) {
  // Zero at rest and negative while the panel is dragged to the left.
  const [offset, setOffset] = useState(0);
  const panel = useRef<HTMLElement>(null);
  const drag = useDrag({
    // Events also bubble from portals above the menu, and a mouse drag selects text.
    begins: (event) => event.pointerType !== 'mouse' && event.currentTarget.contains(event.target as Node),
    // A movement that isn't sideways is given up at once. A sideways one is taken once `dx` is
    // negative; until then the answer is `wait`, which leaves the decision open.
    claims(direction, { dx }) {
      if (direction !== 'sideways') return 'leave';
      return dx < 0 ? 'take' : 'wait';
    },
    // The clamp keeps the panel from moving right of its resting place: a `dx` of 20 gives 0, and
    // -40 gives -40.
    moves: (_way, { dx }) => setOffset(Math.min(0, dx)),
    // A cancelled drag never closes the menu, however far it went. When the menu does close, the
    // offset is left as it is, because the panel drops its inline style while closing.
    ends(_way, { dx, ms }, cancelled) {
      if (!cancelled && closesMenu(dx, ms, panel.current?.offsetWidth ?? 0)) shut();
      else setOffset(0);
    },
  });
  return { panel, drag, offset };
}

/** The menu's links outside any section, and available updates. */
function MoreLinks({ leave }: { leave: () => void }) {
  const t = useTranslate();
  const audioMode = useAudioMode();
  const update = useAppUpdate();
  // `leave` runs on the click, before the router navigates.
  const link = (to: string, label: TextKey) => (
    <Link className="menu-link" to={to} onClick={leave}>
      {t(label)}
    </Link>
  );
  return (
    <div className="menu-links">
      {hasScreen('/docs') && link('/docs', 'nav.documents')}
      {audioMode && link('/audio-mode', 'nav.audioMode')}
      {link('/find', 'nav.searchThreads')}
      {link('/about', 'about.title')}
      {link('/about#whats-new', 'about.whatsNew')}
      {update && <UpdateRow app="mivora" record={update} />}
      {update?.bridges && <UpdateRow app="bridges" record={update.bridges} />}
      {link('/settings', 'settings.title')}
    </div>
  );
}

/**
 * Time between the start of closing and the call to `onClosed`, during which the scrim has the
 * `closing` class.
 */
const slideMs = 180;

/** What the parts of the menu that its owner provides are told. */
export interface MenuPartProps {
  current?: Section;
  navigation: SectionNavigation;
  leave: () => void;
}

interface SectionMenuProps extends AppMenuProps {
  /** Renders the chats section. */
  chats: (menu: MenuPartProps) => ReactNode;
  /** Renders what stands below the sections. */
  projects: (menu: MenuPartProps) => ReactNode;
}

/** The app's navigation menu, a panel that slides in from the left. It is open while mounted. */
export function SectionMenu({ current, inside, chat, chatTitle, onClosed, chats, projects }: SectionMenuProps) {
  const t = useTranslate();
  const [closing, setClosing] = useState(false);
  // Only starts the closing; the effect below finishes it. Repeated calls are harmless, because
  // the state is already true and the timer isn't restarted.
  const close = () => setClosing(true);
  const scrim = useScrimClose(close);
  const { panel, drag, offset } = useSwipeToClose(close);
  useFocusInside(panel);
  // The menu stays until the page shows that was opened from it.
  const leave = () => startTransition(onClosed);
  const navigation = useSectionNavigation(current, inside, leave);
  const sections = useShownSections(current);
  const menu = { current, navigation, leave };

  // Lets the timer call the latest `onClosed` without making it a dependency. Otherwise a parent
  // passing a new function on each render would restart the wait.
  const closed = useEffectEvent(onClosed);
  useEffect(() => {
    if (!closing) return;
    const timer = setTimeout(() => closed(), slideMs);
    // If the menu unmounts before the time is up, for example through `leave`, the timer is
    // dropped and doesn't call `onClosed` again.
    return () => clearTimeout(timer);
  }, [closing]);

  // Media and chats have their own markup, and other sections get a plain row. The actions of the
  // open thread stand directly above the chats and receive `onClosed` itself, so they close the
  // menu without the animation.
  const part = (section: Section) => {
    if (section === 'media') return <MediaPart key={section} current={current} navigation={navigation} />;
    if (section !== 'chats') {
      return (
        <li key={section}>
          <SectionTab section={section} current={current} onPick={() => navigation.toSection(section)} />
        </li>
      );
    }
    return (
      <Fragment key={section}>
        {chat && <ThisChat title={chatTitle}>{chat(onClosed)}</ThisChat>}
        {chats(menu)}
      </Fragment>
    );
  };

  // The transition is off during a drag so that the panel keeps up with the finger. At offset 0
  // there is no inline style, and the stylesheet applies again.
  const followed = offset ? { transform: `translateX(${offset}px)`, transition: 'none' } : undefined;
  // Rendering into the body keeps the panel clear of the clipping and stacking of the place that
  // mounts it.
  return createPortal(
    <div className={closing ? 'section-scrim closing' : 'section-scrim'} {...scrim}>
      <nav
        ref={panel}
        className="section-menu"
        aria-label={t('nav.views')}
        data-dpad-layer=""
        tabIndex={-1}
        style={closing ? undefined : followed}
        {...drag}
      >
        <header className="menu-head">
          <Mark bare size={28} />
          <span className="wordmark">
            <Wordmark />
          </span>
          <Key look="icon" title={t('common.close')} aria-label={t('common.close')} onClick={close}>
            <X size="1.1em" aria-hidden="true" />
          </Key>
        </header>
        <ul className="menu-sections">{sections.map(part)}</ul>
        {projects(menu)}
        <MoreLinks leave={leave} />
      </nav>
    </div>,
    document.body,
  );
}
