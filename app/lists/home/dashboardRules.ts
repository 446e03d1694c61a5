import { currentServerBase } from '~/core/pairing/serverBase';
import type { Dashboard, DashboardAlert } from '~/core/sessions/reads/dashboardAnswer';
import type { Translate } from '~/i18n/runtime';
import { joinSummary, listSummary } from '~/shell/ask/pageInView';

interface FromServer {
  server?: { base: string };
}

/** The server that an entry came from. Where only one is in use, entries don't name it. */
export const serverOf = ({ server }: FromServer) => server?.base ?? currentServerBase();

/** Identifies an alert, a digest or a sign-in request; two servers may use the same ids. */
export const entryKey = ({ server, id }: FromServer & { id: string | number }) => `${server?.base ?? ''}|${id}`;

/** The dashboard with only one server's entries. */
export function dashboardForServer(dashboard: Dashboard, base: string): Dashboard {
  const isOwn = ({ server }: FromServer) => server?.base === base;
  return {
    ...dashboard,
    needs_you: dashboard.needs_you.filter(isOwn),
    working: dashboard.working.filter(isOwn),
    recent: dashboard.recent.filter(isOwn),
    hosts: dashboard.hosts.filter(isOwn),
    replies: dashboard.replies?.filter(isOwn),
    alerts: dashboard.alerts?.filter(isOwn),
    digests: dashboard.digests?.filter(isOwn),
    signins: dashboard.signins?.filter(isOwn),
  };
}

/** What the home page shows, in one line for an agent. */
export function homeSummary(t: Translate, dashboard: Dashboard, unread: { title: string }[]): string {
  const { needs_you: needs, working, alerts = [], speech } = dashboard;
  const part = (name: string, entries: { title: string }[]) =>
    entries.length > 0 && `${name}: ${listSummary(entries.map(({ title }) => title))}`;
  return joinSummary(
    part(t('home.needsYou'), needs),
    part(`${working.length} ${t('home.working')}`, working),
    part(t('home.alerts'), alerts),
    part(t('home.unreadReplies'), unread),
    part(t('home.listening'), speech.now.live && speech.now.title ? [speech.now] : []),
  );
}

/** What "Fix it" asks of an agent. It is English whatever the interface's language. */
export const alertPrompt = ({ host, title, detail, fix }: Pick<DashboardAlert, 'host' | 'title' | 'detail' | 'fix'>) =>
  [
    `An alert from ${host || 'the server'}: ${title}`,
    detail && `Detail:\n${detail}`,
    fix && `Suggested fix: ${fix}`,
    'Look into it, and fix it if that is safe to do without asking; otherwise tell me what you found and what you would do.',
  ]
    .filter(Boolean)
    .join('\n\n');
