import { agentLabel } from '~/core/model/harnesses';
import { newChatPath } from '~/core/net/links/newChatPath';
import { usePageServer } from '~/core/net/pageServer';
import { isSameServer, serverKeyAt } from '~/core/net/routing/byServer';
import type { Dashboard, DashboardAlert } from '~/core/sessions/reads/dashboardAnswer';
import type { TextKey, Translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { joinSummary, listSummary } from '~/shell/ask/pageInView';

interface FromServer {
  server?: { base: string };
}

/** Returns a function that tells which server an entry came from. Where only one is in use, entries don't name it. */
export function useServerOf() {
  const page = usePageServer();
  return ({ server }: FromServer) => server?.base ?? page;
}

/** Identifies an alert, a digest or a sign-in request; two servers may use the same ids. */
export const entryKey = ({ server, id }: FromServer & { id: string | number }) =>
  `${server ? serverKeyAt(server.base) : ''}|${id}`;

/** The dashboard with only one server's entries, but for what waits for the user. */
export function dashboardForServer(dashboard: Dashboard, base: string): Dashboard {
  const isOwn = ({ server }: FromServer) => server !== undefined && isSameServer(server.base, base);
  return {
    ...dashboard,
    working: dashboard.working.filter(isOwn),
    recent: dashboard.recent.filter(isOwn),
    hosts: dashboard.hosts.filter(isOwn),
    replies: dashboard.replies?.filter(isOwn),
    digests: dashboard.digests?.filter(isOwn),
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

const twoDigits = (n: number) => String(n).padStart(2, '0');

/** A running time in its two largest units: 59s, 1m 01s, 1h 01m. */
export function formatWorkingTime(t: Translate, seconds: number): string {
  const s = Math.max(0, Math.round(seconds));
  if (s < 60) return t('home.durSeconds', { s });
  const m = Math.floor(s / 60);
  if (m < 60) return t('home.durMinutes', { m, s: twoDigits(s % 60) });
  return t('home.durHours', { h: Math.floor(m / 60), m: twoDigits(m % 60) });
}

const targetLabels: Record<string, TextKey> = {
  app: 'home.targetApp',
  phone: 'home.targetPhone',
  rooms: 'home.targetRooms',
  local: 'home.targetLocal',
};

/** Names the output on which speech plays. The server's own is called by the server's name. */
export function outputTargetLabel(t: Translate, target: string, serverName?: string): string {
  if (target === 'local' && serverName) return serverName;
  const label = own(targetLabels, target);
  return label ? t(label) : target;
}

const quickStartAgents = ['claude', 'codex', 'pi', 'hermes', 'opencode', 'antigravity', 'grok'];
const usualAgent = 'claude';
const maxPlaces = 4;

/** Links that start a chat: the first places with the default agent, then the first place with every other agent. */
export function quickStarts({ places, agents }: Pick<Dashboard, 'places' | 'agents'>) {
  const present = agents
    .filter(({ name, present }) => present && quickStartAgents.includes(name))
    .map(({ name }) => name);
  const preferred = present.includes(usualAgent) ? usualAgent : (present[0] ?? usualAgent);
  const start = ({ name, path, mail = 0, server }: Dashboard['places'][number], agent: string) => ({
    label: `${name} · ${agentLabel(agent)}`,
    to: newChatPath({ cwd: path, agent, server: server?.base }),
    mail,
  });
  const [first] = places;
  return [
    ...places.slice(0, maxPlaces).map((place) => start(place, preferred)),
    ...(first ? present.filter((agent) => agent !== preferred).map((agent) => start(first, agent)) : []),
  ];
}
