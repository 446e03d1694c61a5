import { type TimelineItem, timelineKey } from '~/conversation/timeline/timeline';

const groupSize = 8;

/**
 * Sorts a conversation's rows into groups, so that the browser can skip many distant rows at once. A row stays in its
 * group whatever is added around it, since React would build a row that moves to another group anew.
 */
export class RowGroups {
  private readonly groupOf = new Map<string, number>();

  /** The groups by their number, in the order of the rows. */
  sort(items: TimelineItem[]): Map<number, TimelineItem[]> {
    const known = items.map((item) => this.groupOf.get(timelineKey(item)));
    const isKnown = (group?: number) => group !== undefined;
    const firstKnown = known.findIndex(isKnown);
    const lastKnown = known.findLastIndex(isKnown);
    const groups = new Map<number, TimelineItem[]>();
    let current = (known[firstKnown] ?? 0) - Math.ceil(Math.max(0, firstKnown) / groupSize);
    for (const [at, item] of items.entries()) {
      const isFull = (groups.get(current)?.length ?? 0) >= groupSize;
      const next = isFull && (at < firstKnown || at > lastKnown) ? current + 1 : current;
      current = Math.max(current, known[at] ?? next);
      this.groupOf.set(timelineKey(item), current);
      const group = groups.get(current);
      if (group) group.push(item);
      else groups.set(current, [item]);
    }
    return groups;
  }
}
