import { type RefObject, useEffect, useRef, useState } from 'react';
import { AutoGrowLine } from '~/composer/box/AutoGrowLine';
import { stopQuietListen } from '~/core/native/speech/listen';
import { useTranslate } from '~/i18n/runtime';
import { useRootClass } from '~/lib/dom/classNames';
import { scrollMotion } from '~/lib/dom/layout';
import { MicKey } from '~/shell/controls/mic/MicKey';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { useCanDictate } from '~/speech/dictation/dictationMode';
import { requestHandsFreeHold, useReportOtherBox } from './otherBox';

export interface OwnWordsProps {
  /** The question that the words answer. */
  question: string;
  words: string;
  box: RefObject<HTMLTextAreaElement | null>;
  onWrite: (words: string) => void;
  onEnter: () => void;
  listening: boolean;
  onListen: () => void;
}

/** The line for an answer that no option gives. */
export function OwnWords({ question, words, box, onWrite, onEnter, listening, onListen }: OwnWordsProps) {
  const t = useTranslate();
  const row = useRef<HTMLLabelElement>(null);
  // The page keeps room below it for a player, but not below the key that Tab leads to.
  const [hasFocus, setFocus] = useState(false);
  useRootClass('own-words-focus', hasFocus);
  const hasMic = useCanDictate() && (listening || !words.trim());
  useReportOtherBox(box, hasMic);
  useEffect(() => {
    if (listening) row.current?.scrollIntoView({ block: 'nearest', behavior: scrollMotion() });
  }, [listening]);
  const hold = useLongPress(requestHandsFreeHold, { vibrationMs: 20 });
  return (
    <label ref={row} className={words.trim() ? 'other own-words on' : 'other own-words'}>
      <span aria-hidden="true">{t('thread.other')}</span>
      <AutoGrowLine
        ref={box}
        value={words}
        placeholder={t('thread.ownWords')}
        aria-label={t('thread.otherAnswerTo', { question })}
        enterKeyHint="send"
        onFocus={() => setFocus(true)}
        onBlur={() => setFocus(false)}
        onChange={(event) => onWrite(event.target.value)}
        // Without words there is nothing to send: on a remote control, OK begins to write.
        onEnter={() => words.trim() && onEnter()}
      />
      {hasMic && (
        <MicKey
          className={listening ? 'icon other-mic listening' : 'icon other-mic'}
          testId="other-mic"
          listening={listening}
          hold={hold}
          onClick={listening ? stopQuietListen : onListen}
        />
      )}
    </label>
  );
}
