/** A heading line. The number of `stars` is its level. */
export const orgHeadingPattern = /^(?<stars>\*+)\s+(?<text>.*)$/;

/** A list item line. `check` is a blank, "X" or "-" when it has a check box. */
export const orgListItemPattern = /^(?<indent>\s*)(?<bullet>[-+]|\d+[.)])\s+(?:\[(?<check>[ X-])\]\s+)?(?<text>.*)$/;

const link = /\[\[(?<target>[^\]]+)\](?:\[(?<label>[^\]]*)\])?\]/;
const wholeLink = link.source.replace(/\?<\w+>/g, '?:');
const afterEmphasis = '(?=[\\s.,;:!?)]|$)';
/** Bold or italic words end at their next sign, so "/srv/backup/" has none. The signs of an address in them don't count. */
const wordsMarker = (sign: string) =>
  `${sign}(?=${sign}*(?:${wholeLink}|(?!\\[\\[)[^${sign}])+${sign}+${afterEmphasis})`;
const emphasis = `(?<=^|[\\s(])(?<marker>${wordsMarker('\\*')}|${wordsMarker('/')}|[=~])(?<run>\\S(?:.*?\\S)??)\\k<marker>${afterEmphasis}`;

/** For `matchAll`: a link (`target`, `label`) or an emphasis (`marker`, `run`) anywhere in a line. */
export const orgInlinePattern = new RegExp(`${link.source}|${emphasis}`, 'g');

/** When an entry is scheduled, due or was closed. */
export interface PlanningStamp {
  /** "SCHEDULED", "DEADLINE" or "CLOSED". */
  kind: string;
  /** As in 2026-01-31. */
  date: string;
  /** As in 09:05; empty for a whole day. */
  time: string;
  shown: string;
}

const planningStamp = /(SCHEDULED|DEADLINE|CLOSED):\s*(?:<([^>]*)>|\[([^\]]*)\])/g;

/** The planning stamps of a text, active and inactive. */
export function parsePlanning(text: string): PlanningStamp[] {
  return [...text.matchAll(planningStamp)].map(([, kind = '', active, inactive]) => {
    const stamp = (active ?? inactive ?? '').trim().replace(/\s+/g, ' ');
    const time = /(?<=^|\s)\d{1,2}:\d\d/.exec(stamp)?.[0].padStart(5, '0') ?? '';
    return { kind, date: stamp.slice(0, 10), time, shown: `${kind}: ${stamp}` };
  });
}

/** The line under an entry's heading when it holds the planning stamps; else empty. */
export function planningLine(entryText: string): string {
  const line = entryText.split('\n', 2)[1] ?? '';
  return /^\s*(SCHEDULED|DEADLINE|CLOSED):/.test(line) ? line : '';
}
