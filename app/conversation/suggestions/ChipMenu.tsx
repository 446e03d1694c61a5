/*
 * Draws the menu of one suggestion chip and passes each choice on to its parent. Editing and
 * closing call their callbacks directly, while tones and other suggestions go through one shared
 * pattern run, which is given the callback for its result. The status at the end of the list reads
 * that same run. The menu does not close itself after a choice; that is up to the parent.
 */
import { Pencil, X } from 'lucide-react';
import type { ReplyPattern } from '~/core/api/conversations/patterns';
import { useTranslate } from '~/i18n/runtime';
import { useFocusBack } from '~/shell/focus/useFocusInside';
import { useBackClose } from '~/shell/overlay/backStack';
import { Button } from '~/shell/ui/Button';
import { Key } from '~/shell/ui/Key';
import { PatternStatus, usePatternRun } from './usePatternRun';

interface ChipMenuProps {
  text: string;
  /**
   * One button is drawn for each tone, with its name as the React key, so names must be unique
   * within the list.
   */
  tones: ReplyPattern[];
  /** The pattern that suggests other replies, if the server has one. */
  answers?: ReplyPattern;
  /** Returns the reply that the chip answers. */
  context: () => string;
  onEdit: () => void;
  /**
   * Handed to the run along with the chosen tone, unlike `onEdit`, which the click calls directly.
   */
  onRewritten: (text: string) => void;
  onAlternatives: (replies: string[]) => void;
  onClose: () => void;
}

/** What a held chip offers: edit it, send it in another tone, or get other suggestions. */
export function ChipMenu({
  text,
  tones,
  answers,
  context,
  onEdit,
  onRewritten,
  onAlternatives,
  onClose,
}: ChipMenuProps) {
  const t = useTranslate();
  // All pattern buttons share this run: while it is busy, every tone and the button for other
  // suggestions wait, but editing and closing stay available.
  const run = usePatternRun(text, context);
  const box = useFocusBack<HTMLDivElement>();
  useBackClose(true, onClose);

  // Spread into the buttons before their own props. `as const` keeps the role a literal type
  // instead of a plain string.
  const item = { role: 'menuitem', className: 'pill' } as const;
  return (
    <div
      ref={box}
      className="chip-menu"
      role="menu"
      aria-label={t('composer.chipMenu', { text })}
      data-testid="chip-menu"
      data-dpad-layer=""
    >
      <p className="chip-menu-text" aria-hidden="true">
        “{text}”
      </p>
      <div className="chip-patterns">
        <Button {...item} data-testid="chip-menu-edit" onClick={onEdit}>
          <Pencil size="1em" aria-hidden /> {t('composer.chipEdit')}
        </Button>
        {tones.map((tone) => (
          <Button
            key={tone.name}
            {...item}
            data-testid="chip-menu-tone"
            data-pattern={tone.name}
            waits={run.busy}
            onClick={() => run.rewrite(tone, onRewritten)}
          >
            {tone.label}
          </Button>
        ))}
        {answers && (
          <Button
            {...item}
            data-testid="chip-menu-more"
            waits={run.busy}
            onClick={() => run.suggest(answers, onAlternatives)}
          >
            {answers.label}
          </Button>
        )}
        <PatternStatus run={run} testId="chip-menu" />
      </div>
      <Key
        look="icon"
        role="menuitem"
        data-testid="chip-menu-close"
        aria-label={t('common.close')}
        title={t('common.close')}
        onClick={onClose}
      >
        <X size="1em" aria-hidden="true" />
      </Key>
    </div>
  );
}
