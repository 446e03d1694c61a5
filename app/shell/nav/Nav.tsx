import { type ReactNode, Suspense, useEffect, useRef, useState } from 'react';
import { lazyModule } from '~/lib/async/lazyModule';
import { MenuKey } from './key/MenuKey';
import type { BuildChatMenu } from './menu/chats/ThisChat';
import type { SectionMenuProps } from './menu/SectionMenu';
import { onOpenChatMenu } from './openChatMenu';
import { SectionLabel } from './SectionLabel';
import type { Section } from './sections';
import './nav.css';

const menuCode = lazyModule(async () => (await import('./menu/SectionMenu')).SectionMenu);

function Menu(props: SectionMenuProps) {
  const [SectionMenu] = useState(menuCode.component);
  return <SectionMenu {...props} />;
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
  /** Stands right behind the title. */
  subKey?: ReactNode;
  /** Stands at the end of the title's line. */
  aside?: ReactNode;
  /** Stands under the menu key. */
  under?: ReactNode;
  /** Stands above the title. */
  strip?: ReactNode;
  /** The page draws its header itself, with a spot for the menu key. */
  keyOnly?: boolean;
  /** The keys of the thread that the page shows. */
  chat?: BuildChatMenu;
  chatTitle?: string;
}

/** A page's title and the key of the app's menu. It stands at the start of the page's header. */
export function Nav(props: NavProps) {
  const { current, inside = false, keyOnly = false, under, strip, chat, chatTitle } = props;
  const spot = useRef<HTMLSpanElement>(null);
  const [open, setOpen] = useState(false);

  const hasChat = chat !== undefined;
  useEffect(() => (hasChat ? onOpenChatMenu(() => setOpen(true)) : undefined), [hasChat]);
  // The first page does not wait for the menu, and the first press seldom does.
  useEffect(() => void menuCode.load().catch(() => {}), []);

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
        // The spot is another element once something stands beside it.
        key={under ? 'stack' : 'spot'}
        spot={keyOnly ? undefined : spot}
        open={open}
        onOpen={() => setOpen(true)}
      />
      <Suspense>
        {open && (
          <Menu current={current} inside={inside} chat={chat} chatTitle={chatTitle} onClosed={() => setOpen(false)} />
        )}
      </Suspense>
    </>
  );
}

function NavTitle({ current, name, sub, subKey, aside }: NavProps) {
  const label = current && <SectionLabel section={current} />;
  if (!sub) return <h1 className="section-name">{name ?? label}</h1>;
  return (
    <div className={aside ? 'section-title with-aside' : 'section-title'}>
      <div className="section-head">
        <h1 className="section-name">{label ?? name}</h1>
        {subKey}
      </div>
      <div className="section-sub">{sub}</div>
      {aside}
    </div>
  );
}
