import { insightTimerOrigin } from '~/core/model/buildSettings';
import { parseUrl } from '~/core/servers/serverBase';

/** The known sites with a player of their own, by origin. */
export const practiceSites: Record<string, { label: string; signIn: string }> = {
  [insightTimerOrigin]: { label: 'Insight Timer', signIn: `${insightTimerOrigin}/login` },
};

/** The name of a link's site; empty for a text that is no link. */
export function practiceSiteLabel(link: string): string {
  const url = parseUrl(link);
  return url ? (practiceSites[url.origin]?.label ?? url.host.replace(/^www\./, '')) : '';
}

/** The known sites that some of the links lead to. */
export function practiceSiteOrigins(links: string[]): string[] {
  const origins = new Set(links.map((link) => parseUrl(link)?.origin));
  return Object.keys(practiceSites).filter((origin) => origins.has(origin));
}
