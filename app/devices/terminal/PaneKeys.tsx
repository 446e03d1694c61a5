/*
 * Sends typed lines and single key presses to a terminal pane. Both the text box and the row of
 * keys go through `press`, which clears the last error, sends, and reports a failure to the
 * parent.
 */
import { useState } from 'react';
import { AutoGrowLine } from '~/composer/box/AutoGrowLine';
import { sendPaneKeys } from '~/core/api/server/panes';
import { errorText } from '~/core/net/apiError';
import { useTranslate } from '~/i18n/runtime';
import { keepFocus } from '~/shell/gestures/keyboard';
import { verbatimInput } from '~/shell/ui/Field';
import { Key } from '~/shell/ui/Key';

/**
 * `key` is the name sent to the server, `cap` is what the key shows, and `label` names it for
 * screen readers and the tooltip.
 */
const keys = [
  { key: 'Up', cap: '↑', label: 'org.windowUp' },
  { key: 'Down', cap: '↓', label: 'org.windowDown' },
  { key: 'Left', cap: '←', label: 'org.windowLeft' },
  { key: 'Right', cap: '→', label: 'org.windowRight' },
  { key: 'Space', cap: 'Space', label: 'org.windowSpace' },
  { key: 'Tab', cap: 'Tab', label: 'org.windowTab' },
  { key: 'Enter', cap: '⏎', label: 'org.windowEnter' },
  { key: 'C-c', cap: '^C', label: 'org.windowInterrupt' },
] as const;

interface PaneKeysProps {
  pane: string;
  /** The server that runs the terminal. */
  at?: string;
  /** Gets why a press failed; an empty text with the next press. */
  onError: (text: string) => void;
}

/** A line to type into a terminal, and the keys that a phone's keyboard lacks. */
export function PaneKeys({ pane, at, onError }: PaneKeysProps) {
  const t = useTranslate();
  const [text, setText] = useState('');

  const press = (key: (typeof keys)[number]['key']) => {
    // Only Enter takes the typed text along. With "yes" in the box, Up sends just its key and
    // leaves the text; Enter in an empty box sends a bare Enter.
    const line = key === 'Enter' ? text : '';
    // Empties the box before the server answers, so the next line can be typed meanwhile.
    if (line) setText('');
    onError('');
    sendPaneKeys(pane, line ? { text: line, key } : { key }, { at }).catch((error) => {
      // Gives a line that failed back, unless something new has been typed since. After another
      // key, `line` is empty and the box keeps what it has.
      setText((typedSince) => typedSince || line);
      onError(errorText(error));
    });
  };

  return (
    <>
      <AutoGrowLine
        {...verbatimInput}
        className="input"
        value={text}
        placeholder={t('org.windowTypePlaceholder')}
        aria-label={t('org.windowType')}
        enterKeyHint="send"
        onChange={(event) => setText(event.target.value)}
        onEnter={() => press('Enter')}
      />
      <div className="pane-keys">
        {keys.map(({ key, cap, label }) => (
          <Key
            key={key}
            aria-label={t(label)}
            title={t(label)}
            onPointerDownCapture={keepFocus}
            onClick={() => press(key)}
          >
            {cap}
          </Key>
        ))}
      </div>
    </>
  );
}
