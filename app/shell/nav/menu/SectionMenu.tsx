import { X } from 'lucide-react';
import { Fragment, type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { createPortal } from 'react-dom';
import { useTranslate } from '~/i18n/runtime';
import { Mark } from '~/shell/brand/Mark';
import { Wordmark } from '~/shell/brand/Wordmark';
import { useFocusInside } from '~/shell/focus/useFocusInside';
import type { Section } from '~/shell/nav/sections';
import { useScrimClose } from '~/shell/overlay/useScrimClose';
import { Key } from '~/shell/ui/Key';
import type { AppMenuProps } from './AppMenuContext';
import { MediaPart } from './MediaPart';
import { MoreLinks } from './MoreLinks';
import { SectionTab } from './SectionTab';
import { ThisChat } from './ThisChat';
import { type SectionNavigation, useSectionNavigation } from './useSectionNavigation';
import { useShownSections } from './useShownSections';
import { useSwipeToClose } from './useSwipeToClose';
import './menu.css';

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
  const close = () => setClosing(true);
  const scrim = useScrimClose(close);
  const { panel, drag, offset } = useSwipeToClose(close);
  useFocusInside(panel);
  const navigation = useSectionNavigation(current, inside, onClosed);
  const sections = useShownSections(current);
  const menu = { current, navigation, leave: onClosed };

  const closed = useEffectEvent(onClosed);
  useEffect(() => {
    if (!closing) return;
    const timer = setTimeout(() => closed(), slideMs);
    return () => clearTimeout(timer);
  }, [closing]);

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
        {chat && <ThisChat build={chat} title={chatTitle} leave={onClosed} />}
        {chats(menu)}
      </Fragment>
    );
  };

  const followed = offset ? { transform: `translateX(${offset}px)`, transition: 'none' } : undefined;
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
        <MoreLinks leave={onClosed} />
      </nav>
    </div>,
    document.body,
  );
}
