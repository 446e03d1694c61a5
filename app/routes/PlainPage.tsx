/*
 * Frames a message under the navigation bar, for pages with no content of their own.
 */
import type { ReactNode } from 'react';
import { useLocation } from 'react-router';
import { BackButton } from '~/shell/nav/back/BackButton';
import { Nav } from '~/shell/nav/Nav';
import { sectionOfPath } from '~/shell/nav/sections';

/** A page with only a message and the navigation menu. */
export function PlainPage({ title, children }: { title?: string; children: ReactNode }) {
  // The path decides which section is marked, and `inside` also decides whether there is a back
  // button.
  const { current, inside } = sectionOfPath(useLocation().pathname);
  return (
    <div className="page">
      <header className="bar">
        <Nav current={current} inside={inside} name={title} under={inside && <BackButton />} />
      </header>
      <main className="page-note">{children}</main>
    </div>
  );
}
