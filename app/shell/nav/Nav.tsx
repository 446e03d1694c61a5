import { createElement, type ReactNode, use, useEffect, useRef, useState } from 'react';
import { useIdlePreload } from '~/shell/start/firstContent';
import { MenuKey } from './MenuKey';
import { AppMenuContext, type AppMenuProps } from './menu/AppMenuContext';
import { type Section, SectionLabel } from './sections';
import './nav.css';

const openEvent = 'mivora:open-chat-menu';

/** Reopens the thread page's menu, for example when going back from one of its sheets. */
export const openChatMenu = () => window.dispatchEvent(new Event(openEvent));

export function onOpenChatMenu(open: () => void): () => void {
  window.addEventListener(openEvent, open);
  return () => window.removeEventListener(openEvent, open);
}

interface NavProps {
  /** The section that the page belongs to, if any. */
  current?: Section;
  /** The page is one inside the section, such as a thread. */
  inside?: boolean;
  /** The page's title, where that is not the section's name. */
  name?: ReactNode;
  /** A second line; the title is then the section's name. */
  sub?: ReactNode;
  /** Rendered under the menu key. */
  under?: ReactNode;
  /** Rendered above the title. */
  strip?: ReactNode;
  /** The page renders its own header, with a spot for the menu key. */
  keyOnly?: boolean;
  chat?: AppMenuProps['chat'];
  chatTitle?: string;
}

/** A page's title and the app's menu key; the first child of the page's header. */
export function Nav(props: NavProps) {
  const { current, inside = false, keyOnly = false, under, strip, chat, chatTitle } = props;
  const Menu = use(AppMenuContext);
  const spot = useRef<HTMLSpanElement>(null);
  const [open, setOpen] = useState(false);

  const hasChat = chat !== undefined;
  useEffect(() => (hasChat ? onOpenChatMenu(() => setOpen(true)) : undefined), [hasChat]);
  useIdlePreload(Menu?.load);

  const menuSpot = <span ref={spot} className="menu-spot" aria-hidden="true" />;
  return (
    <>
      {!keyOnly && (
        <>
          {under ? (
            <span className="menu-stack">
              {menuSpot}
              {under}
            </span>
          ) : (
            menuSpot
          )}
          {strip && <div className="section-strip">{strip}</div>}
          <NavTitle {...props} />
        </>
      )}
      <MenuKey
        // The spot is remounted when `under` appears, so the key must be too.
        key={under ? 'stack' : 'spot'}
        spot={keyOnly ? undefined : spot}
        open={open}
        onOpen={() => setOpen(true)}
      />
      {open && Menu && createElement(Menu, { current, inside, chat, chatTitle, onClosed: () => setOpen(false) })}
    </>
  );
}

function NavTitle({ current, name, sub }: NavProps) {
  const label = current && <SectionLabel section={current} />;
  if (!sub) return <h1 className="section-name">{name ?? label}</h1>;
  return (
    <div className="section-title">
      <h1 className="section-name">{label ?? name}</h1>
      <div className="section-sub">{sub}</div>
    </div>
  );
}
