/*
 * Turns what a host reports into levels and texts for the home page. `memoryFill` gives the share
 * in use, and `memoryPressure` makes a level of it unless the host's own flags decide. The text
 * helpers return undefined for a fact that can't be told, and `machineFacts` gathers their results
 * and drops those. Within a fact that is told, a missing size reads as `?`. `now` has to be in the
 * same unit as the times in the report, since they are subtracted.
 */
import type { DashboardHost } from '~/core/sessions/reads/dashboardAnswer';
import { formatSeenAgo } from '~/i18n/formatAgo';
import { formatNumber, type TextKey, type Translate } from '~/i18n/runtime';

/**
 * `satisfies` checks the texts but keeps the exact keys, from which `memoryPressure` takes its
 * return type.
 */
export const pressureLabels = {
  ok: 'home.pressureOk',
  warm: 'home.pressureWarm',
  tight: 'home.pressureTight',
  strained: 'home.pressureStrained',
  unknown: 'home.unknown',
} satisfies Record<string, TextKey>;

/** The share of the memory that is in use, from 0 to 1; undefined when the machine does not say. */
export const memoryFill = ({ mem_used_mb: used, mem_total_mb: total }: DashboardHost) =>
  used !== undefined && total ? Math.min(1, Math.max(0, used / total)) : undefined;

/**
 * The host's own flags come first, the graver one before the other; the share counts only without
 * them. Both limits are inclusive: 870 of 1,024 MB is just under 0.85 and thus warm, 871 is tight.
 */
export function memoryPressure(host: DashboardHost): keyof typeof pressureLabels {
  if (host.strained) return 'strained';
  if (host.tight) return 'tight';
  const fill = memoryFill(host);
  // A total of 0 ends here too, whereas 0 in use is a known share and gives `ok`.
  if (fill === undefined) return 'unknown';
  if (fill >= 0.85) return 'tight';
  return fill >= 0.7 ? 'warm' : 'ok';
}

/**
 * A state that is not reported stays apart from a service that is down.
 */
export function serviceState(active: boolean | undefined): 'up' | 'down' | 'unknown' {
  if (active === undefined) return 'unknown';
  return active ? 'up' : 'down';
}

export function serviceLabel(service: string, fallback: string): string {
  if (service === 'mivora-shell') return 'Shell';
  return service === 'castwell-sessiond' ? 'sessiond' : fallback;
}

/**
 * Grouping is off, so 1,228,800 MB reads as 1200.0 in English, without a separator.
 */
const oneDecimal = { minimumFractionDigits: 1, maximumFractionDigits: 1, useGrouping: false };

/**
 * 1,023 stays in megabytes, 1,536 becomes 1.5 GB. Megabytes are not rounded.
 */
export function formatMegabytes(t: Translate, megabytes: number | undefined): string {
  if (megabytes === undefined) return '?';
  if (megabytes < 1_024) return t('home.mb', { n: String(megabytes) });
  return t('home.gb', { n: formatNumber(megabytes / 1_024, oneDecimal) });
}

/** Whether a remote machine is online. `lastSeen` words one that is not. */
export function onlineText(
  t: Translate,
  { online, last_seen: seenAt }: DashboardHost,
  now: number,
  lastSeen: 'home.offlineSeen' | 'home.offlineLastSeen',
): string {
  if (online === undefined) return t('home.unknown');
  if (online) return t('home.online');
  // A machine with no time of last sight, or with 0, is just called offline.
  return seenAt ? t(lastSeen, { ago: formatSeenAgo(t, now - seenAt) }) : t('home.offline');
}

function memoryText(t: Translate, host: DashboardHost): string | undefined {
  // The total alone decides whether there is a line.
  if (host.mem_total_mb === undefined) return undefined;
  // The order of the list has to match the names on the left.
  const [used, total, free] = [host.mem_used_mb, host.mem_total_mb, host.mem_available_mb].map((megabytes) =>
    formatMegabytes(t, megabytes),
  );
  const held = host.sessions_mem_mb;
  // This is appended without a separator, so the text has to bring its own; the same goes for the
  // additions about thrashing and the dry run.
  const sessions = held === undefined ? '' : t('home.sessionsHold', { n: formatMegabytes(t, held) });
  return t('home.memoryUsed', { used, total, free }) + sessions;
}

function swapText(t: Translate, { swap_total_mb: total = 0, swap_free_mb: free }: DashboardHost): string | undefined {
  // A missing total counts as 0, so swap that is not reported is left out like swap that doesn't
  // exist.
  if (total <= 0) return undefined;
  // 512 in total with 112 free gives 400 in use. More free than the total gives 0, not a negative
  // size.
  const used = free === undefined ? undefined : Math.max(0, total - free);
  return t('home.swapUsed', { used: formatMegabytes(t, used), total: formatMegabytes(t, total) });
}

function stallText(t: Translate, { mem_stall_pct: percent, strained }: DashboardHost): string | undefined {
  if (percent === undefined) return undefined;
  const pct = formatNumber(percent, { maximumFractionDigits: 1 });
  return t('home.memStallPct', { pct }) + (strained ? t('home.memStallThrashing') : '');
}

function idleCloserText(t: Translate, { reaper }: DashboardHost, now: number): string | undefined {
  if (!reaper) return undefined;
  const { last_run_at: ranAt, closed_last_run: count = 0, mode } = reaper;
  // A closer that has not run yet still gets a line, but without a count.
  const lastRun = ranAt ? t('home.lastRan', { ago: formatSeenAgo(t, now - ranAt), count }) : t('home.hasNotRun');
  return lastRun + (mode === 'dry-run' ? t('home.dryRun') : '');
}

/**
 * The keys are the three results of `serviceState`.
 */
const runningLabels = { up: 'home.running', down: 'home.notRunning', unknown: 'home.unknown' } as const;

/** What an opened machine tells about itself; a fact that it does not report is left out. */
export function machineFacts(t: Translate, host: DashboardHost, now: number) {
  const { sessions, shell, sessiond } = host;
  const facts: { term: string; value: string | undefined; strained?: boolean }[] = [
    { term: t('home.memory'), value: memoryText(t, host) },
    { term: t('home.swap'), value: swapText(t, host) },
    { term: t('home.memStall'), value: stallText(t, host), strained: host.strained },
    { term: t('home.sessions'), value: sessions === undefined ? undefined : t('home.nOpen', { count: sessions }) },
    { term: t('home.idleCloser'), value: idleCloserText(t, host, now) },
    { term: 'Mivora Shell', value: shell && t(runningLabels[serviceState(shell.active)]) },
    { term: t('home.sessionHost'), value: sessiond && t(runningLabels[serviceState(sessiond.active)]) },
    { term: t('home.tailnet'), value: host.local ? undefined : onlineText(t, host, now, 'home.offlineLastSeen') },
  ];
  // The comparison is with undefined, so a fact with a value of zero, such as no open sessions, is
  // kept.
  return facts.filter(({ value }) => value !== undefined);
}
