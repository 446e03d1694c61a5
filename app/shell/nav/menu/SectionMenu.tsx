import { X } from 'lucide-react';
import { Fragment, useEffect, useEffectEvent, useState } from 'react';
import { createPortal } from 'react-dom';
import { useTranslate } from '~/i18n/runtime';
import { Mark } from '~/shell/brand/Mark';
import { Wordmark } from '~/shell/brand/Wordmark';
import type { Section } from '~/shell/nav/sections';
import { useFocusInside } from '~/shell/overlay/useFocusInside';
import { useScrimClose } from '~/shell/overlay/useScrimClose';
import { Key } from '~/shell/ui/Key';
import { ChatsPart } from './chats/ChatsPart';
import { type BuildChatMenu, ThisChat } from './chats/ThisChat';
import { MediaPart } from './MediaPart';
import { MoreLinks } from './MoreLinks';
import { ProjectsPart } from './ProjectsPart';
import { SectionTab } from './SectionTab';
import { useSectionTravel } from './useSectionTravel';
import { useShownSections } from './useShownSections';
import { useSwipeShut } from './useSwipeShut';
import { useTargets } from './useTargets';
import './menu.css';

const slideMs = 180;

export interface SectionMenuProps {
  current?: Section;
  /** The page is one inside a section: the user wants to return to it. */
  inside: boolean;
  chat?: BuildChatMenu;
  chatTitle?: string;
  /** Takes the menu away at once. */
  onClosed: () => void;
}

/** All places of the app, on a panel that slides in from the left. It is open for as long as it is mounted. */
export function SectionMenu({ current, inside, chat, chatTitle, onClosed }: SectionMenuProps) {
  const t = useTranslate();
  const [closing, setClosing] = useState(false);
  const close = () => setClosing(true);
  const scrim = useScrimClose(close);
  const { panel, drag, offset } = useSwipeShut(close);
  const onKeyDown = useFocusInside(panel);
  const travel = useSectionTravel(current, inside, onClosed);
  const sections = useShownSections(current);
  const list = useTargets();

  const closed = useEffectEvent(onClosed);
  useEffect(() => {
    if (!closing) return;
    const timer = setTimeout(() => closed(), slideMs);
    return () => clearTimeout(timer);
  }, [closing]);

  const part = (section: Section) => {
    if (section === 'media') return <MediaPart key={section} current={current} travel={travel} />;
    if (section !== 'chats') {
      return (
        <li key={section}>
          <SectionTab section={section} current={current} onPick={() => travel.toSection(section)} />
        </li>
      );
    }
    return (
      <Fragment key={section}>
        {chat && <ThisChat build={chat} title={chatTitle} leave={onClosed} />}
        <ChatsPart current={current} list={list} travel={travel} leave={onClosed} />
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
        onKeyDown={onKeyDown}
      >
        <header className="menu-head">
          <Mark bare size={36} />
          <span className="wordmark">
            <Wordmark />
          </span>
          <Key look="icon" title={t('common.close')} aria-label={t('common.close')} onClick={close}>
            <X size="1.1em" aria-hidden="true" />
          </Key>
        </header>
        <ul className="menu-sections">{sections.map(part)}</ul>
        <ProjectsPart list={list} onPick={travel.toProject} leave={onClosed} />
        <MoreLinks leave={onClosed} />
      </nav>
    </div>,
    document.body,
  );
}
