import { ArrowDown, ArrowUp, ChevronDown, ChevronUp } from 'lucide-react';
import { type RefObject, useState } from 'react';
import { TurnSteps, turnAfter, turnBefore, userMessageTops } from '~/conversation/viewport/turns';
import { useScrollEdges } from '~/conversation/viewport/useScrollEdges';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';

interface JumpPillsProps {
  viewport: RefObject<HTMLElement | null>;
  toPlace: (top: number) => void;
  toFoot: () => void;
  /** New messages have a pill of their own that leads to the foot. */
  hasNews: boolean;
}

/** Lead through a long conversation: to its ends, and from one word of the user's to the next. */
export function JumpPills({ viewport, toPlace, toFoot, hasNews }: JumpPillsProps) {
  const t = useTranslate();
  const { top, bottom } = useScrollEdges(viewport);
  const [steps] = useState(() => new TurnSteps());

  const step = (find: typeof turnBefore, orElse: () => void) => {
    const view = viewport.current;
    if (!view) return;
    const place = find(userMessageTops(view), steps.place(view));
    if (place === undefined) return orElse();
    steps.note(place);
    toPlace(place);
  };
  const toTop = () => toPlace(0);
  const pills = [
    { name: t('composer.toTop'), icon: ArrowUp, shows: top, press: toTop },
    { name: t('composer.prevTurn'), icon: ChevronUp, shows: top, press: () => step(turnBefore, toTop) },
    { name: t('composer.nextTurn'), icon: ChevronDown, shows: bottom, press: () => step(turnAfter, toFoot) },
    { name: t('composer.toBottom'), icon: ArrowDown, shows: bottom && !hasNews, press: toFoot },
  ];
  const shown = pills.filter(({ shows }) => shows);
  if (!shown.length) return null;
  return (
    <div className="jump-pills">
      {shown.map(({ name, icon: Icon, press }) => (
        <Key key={name} look="icon" className="round-key" aria-label={name} title={name} onClick={press}>
          <Icon size="1em" aria-hidden="true" />
        </Key>
      ))}
    </div>
  );
}
