/*
 * Draws one key whose face and effect follow the state of the reading: it pauses what plays,
 * resumes what is paused, and otherwise starts. Each press first reattaches the view to the line
 * being read, so a user who had scrolled away is following again.
 */
import { Headphones, Pause, Play } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { Key } from '~/shell/ui/Key';
import type { Reader } from './useReader';

const faces = {
  start: { label: 'org.listen', Icon: Headphones },
  pause: { label: 'org.pauseListening', Icon: Pause },
  resume: { label: 'speech.resume', Icon: Play },
} as const;

interface ListenKeyProps {
  reader: Reader;
  /** The line to start from, in place of the top or of where the reading was paused. */
  from?: number;
  /**
   * Called on a press that starts a reading, before the start is requested, so it runs whatever
   * comes of that; pausing and resuming skip it.
   */
  onStart?: () => void;
}

/** Has the page's text read aloud, and pauses or resumes that. */
export function ListenKey({ reader: { listen, follow }, from, onStart }: ListenKeyProps) {
  const t = useTranslate();
  const starting = useAction();
  const state = listen.listening?.state;
  const busy = starting.busy || state === 'rendering' || state === 'copying';
  // With a line given, a paused reading is started anew from there, since resuming would go on
  // from the old place.
  const whenSilent = state === 'paused' && from === undefined ? 'resume' : 'start';
  const action = state === 'playing' ? 'pause' : whenSilent;
  const { label, Icon } = faces[action];

  const press = () => {
    follow.reattach();
    if (action !== 'start') return listen.control(action);
    onStart?.();
    return starting.run('start', () => listen.start(from));
  };
  return (
    <Key className="listen-key" data-testid="listen-key" title={t(label)} busy={busy} onClick={press}>
      {busy ? <span className="spinner" aria-hidden /> : <Icon size="1.1em" aria-hidden />}
      <span className="listen-key-label">{t(label)}</span>
    </Key>
  );
}
