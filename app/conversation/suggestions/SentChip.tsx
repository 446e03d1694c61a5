/*
 * Renders the row that follows a sent suggestion, with keys to edit it, take it back or send it in
 * another tone. The row ends itself through chips.endUndo after a stretch in which it is neither
 * open nor busy. Edit and undo end it at once and hand the text to the thread actions. A tone is
 * first run as a pattern on the sent text; its result then goes to sendInstead, which takes the
 * old message back before sending the new one.
 */
import { Ellipsis, Pencil } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { useThreadActions } from '~/conversation/actions/context';
import { useTranslate } from '~/i18n/runtime';
import { afterVisible } from '~/lib/dom/visibility';
import { Tip } from '~/shell/tips/Tip';
import { useTip } from '~/shell/tips/useTip';
import { Button } from '~/shell/ui/Button';
import { Key } from '~/shell/ui/Key';
import { usePatterns } from '~/speech/player/chips/patterns';
import { PatternStatus, usePatternRun } from './usePatternRun';
import type { ChipUndo, Suggestions } from './useSuggestions';
import './suggestions.css';

/**
 * How long the row stays, counted anew whenever its tone list closes or a rewrite ends.
 */
const undoMs = 5_000;

/**
 * Finds the keys in the element right after the tip, so the row must stay its next sibling in the
 * markup. The key with the dots lacks the class and is left out; without a sibling the list is
 * empty.
 */
const editAndUndoKeys = (tip: HTMLElement) => [...(tip.nextElementSibling?.querySelectorAll('.chip-undo-key') ?? [])];

interface SentChipProps {
  sent: ChipUndo;
  chips: Suggestions;
  /** Returns the reply that the chip answered. */
  context: () => string;
}

/** Offers for a moment to take back, edit or reword the suggestion that was just sent. */
export function SentChip({ sent, chips, context }: SentChipProps) {
  const t = useTranslate();
  const actions = useThreadActions();
  const tones = usePatterns(actions.session).filter(({ kind }) => kind === 'tone');
  const run = usePatternRun(sent.text, context);
  const [open, setOpen] = useState(false);
  const [tip, hideTip, neverTip] = useTip('mivora.chipSendTip', 3, true);

  // An effect event sees the latest chips and sent without being a dependency. Otherwise a render
  // with a new chips object would restart the countdown.
  const expire = useEffectEvent(() => chips.endUndo(sent));
  const inUse = open || run.busy;
  // While the row is in use no countdown runs, since the cleanup of the former effect has ended
  // it. Once it is idle again, the full five seconds start over, not the remainder.
  useEffect(() => (inUse ? undefined : afterVisible(undoMs, () => expire())), [inUse]);

  /** Resolves to why that failed, if it did. Then the message stays as it was sent. */
  const takeBack = () => {
    chips.endUndo(sent);
    return actions.undo(sent.text);
  };
  const edit = () => {
    chips.endUndo(sent);
    void actions.changeSent(sent.text);
  };
  // One after the other: taking back stops the agent's turn, which must not be the new message's.
  const sendInstead = async (text: string) => {
    // An empty result means that the message was taken back. Any reason for failure stops here, or
    // both versions would stand in the thread. The new text keeps the origin of the old one.
    if (!(await takeBack())) await chips.send(text, sent.from);
  };

  const more = t('composer.chipInsteadMore');
  return (
    <>
      {tip && (
        <Tip name="chip-send-tip" aim={editAndUndoKeys} onClose={hideTip} onNever={neverTip}>
          {t('composer.chipSendTip')}
        </Tip>
      )}
      <div className="chip-undo" role="status" data-testid="chip-undo">
        <span>{t('composer.chipSent', { text: sent.text })}</span>
        <Key look="quiet" className="chip-undo-key" data-testid="chip-edit-key" onClick={edit}>
          <Pencil size="1em" aria-hidden /> {t('composer.chipEdit')}
        </Key>
        <Key look="quiet" className="chip-undo-key" data-testid="chip-undo-key" onClick={takeBack}>
          {'↶\uFE0E'} {t('composer.chipUndo')}
        </Key>
        {tones.length > 0 && (
          <Key
            look="icon"
            data-testid="chip-instead-more"
            aria-label={more}
            title={more}
            aria-expanded={open}
            onClick={() => setOpen(!open)}
          >
            <Ellipsis size="1em" aria-hidden="true" />
          </Key>
        )}
        {open && (
          <fieldset className="chip-patterns" aria-label={more}>
            {tones.map((tone) => (
              <Button
                key={tone.name}
                className="pill"
                data-testid="chip-instead"
                data-pattern={tone.name}
                waits={run.busy}
                onClick={() => run.rewrite(tone, sendInstead)}
              >
                {t('composer.chipInstead', { label: tone.label })}
              </Button>
            ))}
            <PatternStatus run={run} testId="chip-instead" />
          </fieldset>
        )}
      </div>
    </>
  );
}
