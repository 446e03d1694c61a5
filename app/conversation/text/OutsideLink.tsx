import type { MouseEvent } from 'react';
import { isThreadRef } from '~/core/links/threadLinks';
import { openLink } from '~/core/native/links';
import { isShellFileUrl } from '~/core/native/webAddress';
import { isForBrowser } from './forBrowser';
import { linkLabel } from './linkLabel';

interface OutsideLinkProps {
  /** An address whose scheme the caller has checked. */
  to: string;
  className?: string;
  children: string;
}

/** A link out of the app. Links to threads look the same, and the app opens those itself. */
export function OutsideLink({ to, className = 'msg-link', children }: OutsideLinkProps) {
  // The browser follows the address itself after a middle click or a long press.
  if (isShellFileUrl(to)) return children;
  const open = (event: MouseEvent) => {
    if (isForBrowser(event) || isThreadRef(to) || !/^(https?|mailto):/i.test(to)) return;
    event.preventDefault();
    openLink(to);
  };
  return (
    <a className={className} href={to} target="_blank" rel="noreferrer" onClick={open}>
      {linkLabel(children, to)}
    </a>
  );
}
