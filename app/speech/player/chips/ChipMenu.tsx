/*
 * Shows a menu for one suggested reply and runs the pattern that is chosen. Edit and close go
 * straight to the caller's callbacks; a pattern is awaited, and its answer goes to `onRewritten`
 * or `onReplies`, or an error is shown in the menu. `useAction` supplies the busy and error state.
 * The flag `isTakenBack` links the two paths, so that an answer which arrives after the user has
 * left is dropped.
 */
import { Pencil, X } from 'lucide-react';
import { useRef } from 'react';
import { noPatternAnswer, type ReplyPattern, runPattern } from '~/core/api/conversations/patterns';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useFocusBack } from '~/shell/focus/useFocusInside';
import { useBackClose } from '~/shell/overlay/backStack';
import { Button } from '~/shell/ui/Button';
import { Note } from '~/shell/ui/Note';

/** The patterns that the menu offers: every tone, then the first that proposes other answers. */
export const menuPatterns = (patterns: ReplyPattern[]): ReplyPattern[] => [
  ...patterns.filter(({ kind }) => kind === 'tone'),
  ...patterns.filter(({ kind }) => kind === 'answers').slice(0, 1),
];

interface ChipMenuProps {
  session: string;
  text: string;
  /**
   * Drawn as given: the menu does not apply `menuPatterns` itself, so the choice and order are the
   * caller's.
   */
  patterns: ReplyPattern[];
  onEdit: () => void;
  onRewritten: (text: string) => void;
  onReplies: (replies: string[]) => void;
  onClose: () => void;
}

/** What holding a suggested reply offers: edit it, send it in another tone, or get other answers. */
export function ChipMenu({ session, text, patterns, onEdit, onRewritten, onReplies, onClose }: ChipMenuProps) {
  const t = useTranslate();
  const action = useAction();
  const box = useFocusBack<HTMLDivElement>();
  // Closing the menu takes back what was chosen. It also goes when the reading ends, and then that is still sent.
  const isTakenBack = useRef(false);
  // Sets the flag before `next`, as that may unmount the menu while a request runs. Editing counts
  // as taking back too, so a late rewrite does not land on top of the edit.
  const takeBack = (next: () => void) => {
    isTakenBack.current = true;
    next();
  };
  useBackClose(true, () => takeBack(onClose));

  const run = ({ name, label, kind }: ReplyPattern) =>
    action.run(label, async () => {
      const result = await runPattern({ session, pattern: name, text });
      // Checked after the wait, since the flag can change during it. A ref shows the new value to
      // this older closure, where state would still read false. An unmount that did not pass
      // through `takeBack` leaves it false, and the answer is delivered.
      if (isTakenBack.current) return;
      // A tone answer with empty text matches neither branch and ends as an error, with
      // `noPatternAnswer` when the result names none.
      if (kind === 'tone' && result.text) onRewritten(result.text);
      else if (kind === 'answers' && result.replies) onReplies(result.replies);
      else action.setError(result.error ?? noPatternAnswer);
    });

  return (
    <div
      ref={box}
      className="mini-chip-menu"
      role="menu"
      aria-label={t('composer.chipMenu', { text })}
      data-testid="mini-chip-menu"
      data-dpad-layer=""
    >
      <p className="mini-chip-quote">“{text}”</p>
      <button
        type="button"
        role="menuitem"
        className="pill"
        data-testid="mini-chip-menu-edit"
        onClick={() => takeBack(onEdit)}
      >
        <Pencil size="1em" aria-hidden /> {t('composer.chipEdit')}
      </button>
      {patterns.map((pattern) => (
        <Button
          key={pattern.name}
          role="menuitem"
          className="pill"
          data-testid={pattern.kind === 'tone' ? 'mini-chip-menu-tone' : 'mini-chip-menu-more'}
          data-pattern={pattern.name}
          waits={action.busy}
          onClick={() => run(pattern)}
        >
          {pattern.label}
        </Button>
      ))}
      {action.busy && <Note testId="mini-chip-menu-busy">{t('composer.chipMenuBusy', { label: action.running })}</Note>}
      {action.error && (
        <Note failed testId="mini-chip-menu-error">
          {t('composer.chipMenuFailed', { why: action.error.message })}
        </Note>
      )}
      <button
        type="button"
        role="menuitem"
        className="icon"
        aria-label={t('common.close')}
        data-testid="mini-chip-menu-close"
        onClick={() => takeBack(onClose)}
      >
        <X size="1em" aria-hidden />
      </button>
    </div>
  );
}
