import { ArrowDown, ArrowUp, ChevronDown, ChevronUp } from 'lucide-react';
import { type RefObject, useState } from 'react';
import type { ScrollEdges } from '~/conversation/viewport/ScrollEdges';
import { TurnSteps, turnAfter, turnBefore, userMessageTops } from '~/conversation/viewport/turns';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { Key } from '~/shell/ui/Key';

interface JumpPillsProps {
  viewport: RefObject<HTMLElement | null>;
  edges: ScrollEdges;
  toPlace: (top: number) => void;
  toFoot: () => void;
  /** Loads what was said before, where the thread has more; false when nothing came. */
  onLoadEarlier?: () => Promise<boolean>;
  /** New messages have a pill of their own that leads to the foot. */
  hasNews: boolean;
}

/** Lead through a long conversation: to its ends, and from one word of the user's to the next. */
export function JumpPills({ viewport, edges, toPlace, toFoot, onLoadEarlier, hasNews }: JumpPillsProps) {
  const t = useTranslate();
  const { top, bottom } = useStore(edges.edges);
  const [steps] = useState(() => new TurnSteps());

  const goTo = (top: number) => {
    const view = viewport.current;
    const place = view ? Math.min(top, view.scrollHeight - view.clientHeight) : top;
    steps.note(place);
    toPlace(place);
  };
  const toTop = async () => {
    await onLoadEarlier?.();
    toPlace(0);
  };
  const toPrevious = async () => {
    const view = viewport.current;
    if (!view) return;
    const tops = userMessageTops(view);
    const before = turnBefore(tops, steps.place(view));
    if (before !== undefined) return goTo(before);
    const loaded = await onLoadEarlier?.();
    // The newest of the turns that have come above the ones that were there.
    goTo(loaded ? (userMessageTops(view).at(-tops.length - 1) ?? 0) : 0);
  };
  const toNext = () => {
    const view = viewport.current;
    if (!view) return;
    const place = steps.place(view);
    const next = turnAfter(userMessageTops(view), place);
    const last = view.scrollHeight - view.clientHeight;
    if (next !== undefined && Math.min(next, last) > place + 2) return goTo(next);
    steps.forget();
    toFoot();
  };

  const pills = [
    { name: t('composer.toTop'), icon: ArrowUp, shows: top, press: toTop },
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
    <div className="jump-pills">
      {shown.map(({ name, icon: Icon, press: act }) => (
        <Key key={name} look="icon" className="round-key" aria-label={name} title={name} onClick={press(act)}>
          <Icon size="1em" aria-hidden="true" />
        </Key>
      ))}
    </div>
  );
}
