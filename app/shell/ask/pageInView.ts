import { useEffect } from 'react';
import { withoutServer } from '~/core/net/call';
import { usePageServer } from '~/core/net/pageServer';
import { linkedServer } from '~/core/net/routing/byServer';
import { openPath } from '~/core/servers/serverBase';
import { collapseSpaces } from '~/lib/text';
import { pageSelector } from '~/shell/pageSelectors';

/** What a screen shows, in a few words for an agent. */
interface PageContext {
  /** What the page is, such as the name of a list or a document. */
  label: string;
  /** What is in view. */
  summary?: string;
  /** The folder on the server that the page is about. */
  folder?: string;
}

export interface PageContextInfo extends PageContext {
  /** The path and query of the page. */
  path?: string;
}

interface DeclaredContext extends Omit<PageContext, 'summary'> {
  /** What is in view. A function is called as the user asks, for what changes with each scroll. */
  summary?: string | (() => string);
  /** The server that has all this, if that is not the page's own. */
  server?: string;
}

let declared: { path: string; context: Omit<DeclaredContext, 'server'>; server: string } | undefined;

/** Registers a screen's context while it is mounted. An empty label registers nothing. */
export function usePageContext({ label, summary, folder, server: named }: DeclaredContext): void {
  const own = usePageServer();
  const server = named ?? own;
  useEffect(() => {
    if (!label) return;
    const now = { path: openPath(), context: { label, summary, folder: folder || undefined }, server };
    declared = now;
    return () => {
      if (declared === now) declared = undefined;
    };
  }, [label, summary, folder, server]);
}

/** The server of what the current page shows. Without one, that is the current server. */
export const serverInView = () =>
  (declared?.path === openPath() && declared.server) ||
  linkedServer(new URLSearchParams(location.search).get('server'));

const headerTitles = () =>
  [...document.querySelectorAll(pageSelector.heading)].map(({ textContent }) => collapseSpaces(textContent));

/** The context that the current page registered, or else its title. */
export function currentPageContext(): PageContextInfo {
  const path = openPath() + withoutServer(location.search);
  if (declared?.path === openPath()) {
    const { summary, ...context } = declared.context;
    return { ...context, summary: (typeof summary === 'function' ? summary() : summary) || undefined, path };
  }
  const label = headerTitles().find(Boolean) || document.title || path;
  return { label, summary: label === path ? undefined : path, path };
}

export const pageContextTitle = ({ label, summary }: PageContext) => (summary ? `${label} → ${summary}` : label);

/** The line that tells an agent what the user had on screen. */
export function lookingAtLine(context: PageContextInfo): string {
  const { path, summary } = context;
  const place = path && path !== summary ? ` (${path})` : '';
  return `[Looking at: ${pageContextTitle(context)}${place}]`;
}

/** Joins the parts into one line, skipping empty ones. */
export const joinSummary = (...parts: (string | number | false | null | undefined)[]) =>
  parts
    .map((part) => (part === false || part == null ? '' : collapseSpaces(String(part))))
    .filter(Boolean)
    .join(', ');

/** The first entries of a list, and how many more there are. */
export function listSummary(items: string[], shown = 3): string {
  const filled = items.map(collapseSpaces).filter(Boolean);
  const more = filled.length > shown ? ` +${filled.length - shown}` : '';
  return filled.slice(0, shown).join(' / ') + more;
}
