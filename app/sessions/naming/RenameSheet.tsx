/*
 * Holds a draft of a thread's name, starting from the current title, and passes it on trimmed when
 * it may be saved. The key and Enter share one save function and so one check. Where the caller
 * supplies `onAuto`, a second key asks for a name instead of using the draft.
 */
import { useEffect, useRef, useState } from 'react';
import { AutoGrowLine } from '~/composer/box/AutoGrowLine';
import { useTranslate } from '~/i18n/runtime';
import { ChoiceSheet } from '~/sessions/ChoiceSheet';
import { Tip } from '~/shell/tips/Tip';
import { useTip } from '~/shell/tips/useTip';
import { Key } from '~/shell/ui/Key';

const maxLength = 120;

interface RenameSheetProps {
  title: string;
  /** The chat comes from another network, which keeps a name of its own. */
  local: boolean;
  onSave: (name: string) => void;
  /** Lets the server think of a name. */
  onAuto?: () => void;
  onClose: () => void;
}

/** Asks for a thread's new name. */
export function RenameSheet({ title, local, onSave, onAuto, onClose }: RenameSheetProps) {
  const t = useTranslate();
  const box = useRef<HTMLTextAreaElement>(null);
  const [name, setName] = useState(title);
  const [tip, hideTip, neverTip] = useTip('mivora.renameAutoTip', 3, onAuto !== undefined);
  // Runs once, on opening, so later renders don't select the text again while the user types. With
  // the old title selected, typing replaces it.
  useEffect(() => {
    box.current?.focus();
    box.current?.select();
  }, []);

  const trimmed = name.trim();
  // With the title "Old", a draft of " Old " is no change and can't be saved. A blank draft can be
  // saved only for a `local` name, and only if the title isn't blank already.
  const canSave = trimmed !== title.trim() && (trimmed !== '' || local);
  // Checks again because Enter gets here without passing the disabled key.
  const save = () => canSave && onSave(trimmed);
  const auto = () => {
    // Using the key while its tip shows dismisses the tip just as the tip's own `onNever` does.
    if (tip) neverTip();
    onAuto?.();
  };
  const keys = (
    <>
      {onAuto && <Key onClick={auto}>{t('thread.actionAutoRename')}</Key>}
      <Key look="primary" disabled={!canSave} onClick={save}>
        {t('thread.rename')}
      </Key>
    </>
  );
  return (
    <ChoiceSheet keys={keys} label={t('thread.renameThread')} onClose={onClose}>
      <div className="field">
        <span id="thread-name">{t('thread.name')}</span>
        <AutoGrowLine
          ref={box}
          className="input"
          aria-labelledby="thread-name"
          maxLength={maxLength}
          autoCapitalize="sentences"
          enterKeyHint="done"
          value={name}
          onChange={(event) => setName(event.target.value)}
          onEnter={save}
        />
      </div>
      {local && <p className="hint">{t('thread.renameLocalNote')}</p>}
      {tip && (
        <Tip name="auto-rename-tip" onClose={hideTip} onNever={neverTip}>
          {t('thread.autoRenameTip')}
        </Tip>
      )}
    </ChoiceSheet>
  );
}
