import { reportStoriesTray } from '~/core/api/server/reports';
import { type TrayGeometry, type TrayStateEvent, tintTray } from '~/core/native/sites/storiesTray';
import { readStored, writeStored } from '~/lib/storage';

const tintKey = 'mivora.storiesTray.tint';
const lastReportKey = 'mivora.storiesTray.last';
const tintRequestLastsMs = 600_000;

/** Asks that the next tray that turns ready shows and reports where it draws. */
export const markTintRequest = () => writeStored(tintKey, String(Date.now()));

/** Whether a tint was asked for lately. It answers so only once. */
export function takeTintRequest(): boolean {
  const askedAt = Number(readStored(tintKey));
  writeStored(tintKey, '');
  return Date.now() - askedAt < tintRequestLastsMs;
}

/** Tints the tray, and tells the server where the shell and the page each think that it is. */
export async function reportTint(site: string, slot: TrayGeometry): Promise<void> {
  const tray = await tintTray();
  if (!tray) return;
  const geom = {
    ...tray,
    slotX: slot.x,
    slotY: slot.y,
    slotW: slot.width,
    slotH: slot.height,
    barBottom: slot.clipTop,
    viewBottom: slot.clipBottom,
    vw: slot.vw,
    dpr: devicePixelRatio,
  };
  await reportStoriesTray({ state: 'ready', site, geom }).catch(() => {});
}

/** A tray's failure in one line, for the about page. */
function traySummary({ state, report, status, ms, error }: TrayStateEvent, at: Date): string {
  const counts = Object.values(report?.counts ?? {});
  const parts = [
    at.toISOString().slice(0, 16).replace('T', ' '),
    state,
    report && report.host + report.path,
    status && `HTTP ${status}`,
    report?.title && `“${report.title.slice(0, 40)}”`,
    report?.interstitial || (report?.password && 'password field'),
    counts.length && `${counts.filter((count) => count > 0).length}/${counts.length} selectors matched`,
    ms && `${Math.round(ms / 100) / 10} s`,
    error,
  ];
  return parts.filter(Boolean).join(' · ');
}

/** The summary of the last tray that failed; empty if none has. */
export const lastTrayReport = () => readStored(lastReportKey);

/** Keeps a failure's summary on the device and sends its details to the server, so that the finder can be improved. */
export function reportTrayState(event: TrayStateEvent): void {
  writeStored(lastReportKey, traySummary(event, new Date()));
  const { report, rowHeight: _, ...facts } = event;
  const { onLine, connection }: Navigator & { connection?: { effectiveType?: string } } = navigator;
  reportStoriesTray({ ...report, ...facts, online: onLine, network: connection?.effectiveType }).catch(() => {});
}
