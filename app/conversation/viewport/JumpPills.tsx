import { ArrowDown, ArrowUp, ChevronDown, ChevronUp } from 'lucide-react';
import { type RefObject, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { Key } from '~/shell/ui/Key';
import { topOf } from './distance';
import { firstRowInSight } from './keptPlaces';
import type { ScrollEdges } from './ScrollEdges';
import { yieldRail } from './yieldRail';

/** Positions this close count as equal, since a scroll rarely ends on the exact pixel. */
const slackPx = 2;
/** A jump this soon after another starts from that one's target, not from the view's current position. */
const stepMs = 700;

const userRows = (view: HTMLElement) => [...view.querySelectorAll<HTMLElement>('.msg.user')];

const isBefore = (one: Element, other: Element) =>
  (one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0;

/** Steps from one of the user's messages to the next. */
class TurnSteps {
  private last: { row: HTMLElement; at: number } | undefined;

  /** The user's message after or before the view's position. Only rows close to it are measured. */
  find(view: HTMLElement, by: 1 | -1): HTMLElement | undefined {
    const rows = userRows(view);
    const { target } = this;
    if (target) return rows[rows.indexOf(target) + by];
    const first = firstRowInSight(view);
    const above = rows.filter((row) => first && isBefore(row, first)).length;
    const distance = (row: HTMLElement) => topOf(view, row) - view.scrollTop;
    if (by > 0) return rows.slice(above).find((row) => distance(row) > slackPx);
    return rows.slice(0, above + 1).findLast((row) => distance(row) < -slackPx);
  }

  /** Whether the view is at its end, or scrolling there. */
  isAtFoot(view: HTMLElement): boolean {
    const place = this.target ? topOf(view, this.target) : view.scrollTop;
    return place + slackPx >= view.scrollHeight - view.clientHeight;
  }

  note(row: HTMLElement): void {
    this.last = { row, at: performance.now() };
  }

  forget(): void {
    this.last = undefined;
  }

  /** The last jump's target, while the view is still scrolling there. */
  private get target(): HTMLElement | undefined {
    const { last } = this;
    return last?.row.isConnected && performance.now() - last.at < stepMs ? last.row : undefined;
  }
}

/** A ref for the pills' rail. A question that fills the window leaves no room above it, and nobody must get lost there. */
function placeRail(rail: HTMLElement | null) {
  const stop = yieldRail(rail);
  const room = new IntersectionObserver(([seen]) => rail?.toggleAttribute('inert', seen?.isIntersecting === false));
  if (rail) room.observe(rail);
  return () => {
    stop?.();
    room.disconnect();
  };
}

interface JumpPillsProps {
  viewport: RefObject<HTMLElement | null>;
  edges: ScrollEdges;
  toTop: () => void;
  toRow: (row: HTMLElement) => void;
  toFoot: () => void;
  /** Loads earlier messages, if the thread has any. Undefined if the user has gone somewhere else meanwhile. */
  onLoadEarlier?: () => Promise<boolean | undefined>;
  /** New messages have a pill of their own that scrolls to the bottom. */
  hasNews: boolean;
}

/** Keys that jump to the ends of a long conversation, and from one of the user's messages to the next. */
export function JumpPills({ viewport, edges, toTop, toRow, toFoot, onLoadEarlier, hasNews }: JumpPillsProps) {
  const t = useTranslate();
  const { top, bottom } = useStore(edges.edges);
  const [steps] = useState(() => new TurnSteps());

  const goTo = (row: HTMLElement) => {
    steps.note(row);
    toRow(row);
  };
  const goToTop = async () => {
    if (onLoadEarlier && (await onLoadEarlier()) === undefined) return;
    steps.forget();
    toTop();
  };
  const toPrevious = async () => {
    const view = viewport.current;
    if (!view) return;
    const before = steps.find(view, -1);
    if (before) return goTo(before);
    const known = userRows(view).length;
    const loaded = onLoadEarlier ? await onLoadEarlier() : false;
    if (loaded === undefined) return;
    // The last of the newly loaded turns.
    const above = loaded && userRows(view).at(-known - 1);
    if (above) goTo(above);
    else toTop();
  };
  const toNext = () => {
    const view = viewport.current;
    if (!view) return;
    const next = steps.find(view, 1);
    if (next && !steps.isAtFoot(view)) return goTo(next);
    steps.forget();
    toFoot();
  };

  const pills = [
    { name: t('composer.toTop'), icon: ArrowUp, shows: top, press: goToTop },
    { name: t('composer.prevTurn'), icon: ChevronUp, shows: top, press: toPrevious },
    { name: t('composer.nextTurn'), icon: ChevronDown, shows: bottom, press: toNext },
    { name: t('composer.toBottom'), icon: ArrowDown, shows: bottom && !hasNews, press: toFoot },
  ];
  const shown = pills.filter(({ shows }) => shows);
  if (!shown.length) return null;
  const press = (act: () => unknown) => () => {
    edges.poke();
    act();
  };
  return (
    <div ref={placeRail} className="jump-pills">
      {shown.map(({ name, icon: Icon, press: act }) => (
        <Key key={name} look="icon" className="round-key" aria-label={name} title={name} onClick={press(act)}>
          <Icon size="1em" aria-hidden="true" />
        </Key>
      ))}
    </div>
  );
}
