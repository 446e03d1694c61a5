/*
 * Shows up to two pills: one passes the dictated words to a new chat, the other to an assistant on
 * the phone. A single target is named on its pill and gets the words at once, while two or more
 * open a sheet to choose from. Either way the words leave the dictation through
 * `controller.take()`, at the moment the destination is settled.
 */
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { useHasText } from '~/composer/composerText';
import { useThreadRuntime } from '~/conversation/context/threadRuntime';
import { type HandOffTarget, handOffTargets, handOffTo } from '~/core/native/handOff';
import { sendAside } from '~/core/sessions/sends/sends';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import type { Dictation } from '~/speech/dictation/useDictation';
import './voiceLines.css';

/** Offers to take just-dictated words to a new chat, or to another assistant of the phone. */
export function HandOffRow({ dictation: { offer, controller } }: { dictation: Dictation }) {
  const t = useTranslate();
  const { composer, options } = useThreadRuntime();
  // Until there is data the list is empty, so `first` is undefined and at most the new-chat pill
  // can show.
  const targets = useLoad(options.handOffAlways ? 'handOffTargets' : null, handOffTargets).data ?? [];
  const [choosing, setChoosing] = useState(false);
  const hasText = useHasText(composer.text);
  // The new-chat pill needs an offer. The assistants' pill does not: without one it still shows as
  // long as the composer has no text.
  const toNewChat = offer ? options.onNewChatInstead : undefined;
  const [first, second] = targets;

  // Serves both the lone pill and the sheet's items, so it closes the sheet even if none is open.
  const handOff = (target: HandOffTarget) => {
    setChoosing(false);
    // Taken once and kept, because `handing` may run later and must pass on the same words that
    // `sendAside` was given.
    const words = controller.take();
    const handing = () => handOffTo(target, words);
    // With words, the hand-off goes through `sendAside` under this composer's draft key. Without
    // any there is nothing to send aside, and the target is opened directly. A rejection from
    // either path is dropped silently.
    (words ? sendAside(composer.draftKey, { text: words }, handing, {}) : handing()).catch(() => {});
  };
  // Holds the dictation before the sheet appears. The words are not taken yet, so closing the
  // sheet without a choice leaves them with the controller.
  const choose = () => {
    controller.hold();
    setChoosing(true);
  };
  return (
    <>
      {(toNewChat || first) && (offer || !hasText) && (
        <div className="chips handoff">
          {toNewChat && (
            <Key className="pill" onClick={() => toNewChat(controller.take())}>
              {t('composer.newChatInstead')}
            </Key>
          )}
          {first && (
            <Key className="pill" onClick={second ? choose : () => handOff(first)}>
              {second ? t('composer.otherAssistants') : `${first.label} →`}
              {second && <ChevronDown size="1em" aria-hidden />}
            </Key>
          )}
        </div>
      )}
      {choosing && (
        <Sheet
          className="action-sheet"
          label={t('composer.otherAssistants')}
          title={t('composer.sendToAnother')}
          onClose={() => setChoosing(false)}
        >
          <div className="choice-menu" role="menu">
            {targets.map((target) => (
              <MenuItem key={target.id} onClick={() => handOff(target)}>
                {target.label}
              </MenuItem>
            ))}
          </div>
        </Sheet>
      )}
    </>
  );
}
