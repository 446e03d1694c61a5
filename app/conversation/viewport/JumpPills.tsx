import { ArrowDown, ArrowUp, ChevronDown, ChevronUp } from 'lucide-react';
import { type RefObject, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { Key } from '~/shell/ui/Key';
import { topOf } from './distance';
import { RailYield } from './RailYield';
import type { ScrollEdges } from './ScrollEdges';

/** Positions this close count as equal, since a scroll rarely ends on the exact pixel. */
const slackPx = 2;
/** A jump this soon after another starts from that one's target, not from the view's current position. */
const stepMs = 700;

/** One of the user's own messages, and where it begins in the scrolled content. */
interface Turn {
  row: HTMLElement;
  top: number;
}

function userMessageTops(view: HTMLElement): Turn[] {
  const rows = [...view.querySelectorAll<HTMLElement>('.msg.user')];
  return rows.map((row) => ({ row, top: topOf(view, row) }));
}

/** The turn before or after a position, if there is one. */
const turnBefore = (turns: Turn[], place: number) => turns.findLast(({ top }) => top < place - slackPx);
const turnAfter = (turns: Turn[], place: number) => turns.find(({ top }) => top > place + slackPx);

/** Remembers the last jump's target while the view is still scrolling there. */
class TurnSteps {
  private last = { top: 0, at: Number.NEGATIVE_INFINITY };

  place(view: HTMLElement): number {
    return performance.now() - this.last.at < stepMs ? this.last.top : view.scrollTop;
  }

  note(top: number): void {
    this.last = { top, at: performance.now() };
  }

  forget(): void {
    this.last.at = Number.NEGATIVE_INFINITY;
  }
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

  const goTo = ({ row, top }: Turn) => {
    steps.note(top);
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
    const turns = userMessageTops(view);
    const before = turnBefore(turns, steps.place(view));
    if (before) return goTo(before);
    const loaded = onLoadEarlier ? await onLoadEarlier() : false;
    if (loaded === undefined) return;
    // The last of the newly loaded turns.
    const above = loaded && userMessageTops(view).at(-turns.length - 1);
    if (above) goTo(above);
    else toTop();
  };
  const toNext = () => {
    const view = viewport.current;
    if (!view) return;
    const place = steps.place(view);
    const next = turnAfter(userMessageTops(view), place);
    const foot = view.scrollHeight - view.clientHeight;
    if (next && foot > place + slackPx) return goTo(next);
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
    <div ref={RailYield} className="jump-pills">
      {shown.map(({ name, icon: Icon, press: act }) => (
        <Key key={name} look="icon" className="round-key" aria-label={name} title={name} onClick={press(act)}>
          <Icon size="1em" aria-hidden="true" />
        </Key>
      ))}
    </div>
  );
}
