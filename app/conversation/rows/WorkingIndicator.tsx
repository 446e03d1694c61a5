import { Square } from 'lucide-react';
import { type CSSProperties, useContext, useLayoutEffect, useRef, useState } from 'react';
import { TurnStopContext } from '~/conversation/actions/turnStop';
import type { Working } from '~/core/thread/state';
import { translate, useTranslate } from '~/i18n/runtime';
import { useTicker } from '~/lib/clock';
import { useStore } from '~/lib/store';
import { clip } from '~/lib/text';
import './working.css';

const stepsShown = 4;
/** A step may hold a whole script. */
const stepLength = 120;

/** How long something took, in its two largest units: "59s", "1m 4s", "2h 10m". */
function formatDuration(seconds: number): string {
  const s = Math.round(seconds) || 0;
  if (s < 60) return translate('speech.durationSeconds', { s });
  const m = Math.floor(s / 60);
  if (m < 60) return translate('speech.durationMinutes', { m, s: s % 60 });
  return translate('speech.durationHours', { h: Math.floor(m / 60), m: m % 60 });
}

/** The key that stops the agent's turn. A second press also silences what is being read aloud. */
export function TurnStop() {
  const t = useTranslate();
  const { stop } = useContext(TurnStopContext);
  return (
    <button
      type="button"
      className="turn-stop"
      data-testid="turn-stop"
      aria-label={t('composer.stop')}
      title={t('composer.stop')}
      onClick={stop}
    >
      <Square fill="currentcolor" />
    </button>
  );
}

const Dots = () => (
  <span className="working-dots" aria-hidden="true">
    <i />
    <i />
    <i />
  </span>
);

interface StepsProps {
  working: Working;
  workingAt: number;
  asking: boolean;
  isStopping: boolean;
}

function WorkingSteps({ working, workingAt, asking, isStopping }: StepsProps) {
  const t = useTranslate();
  const [open, setOpen] = useState(false);
  const now = useTicker(true, 1_000);
  const { server_time, since, count, steps } = working;
  const time = formatDuration(Math.max(0, server_time - since + (now - workingAt) / 1000));
  const shown = open ? steps : steps.slice(-stepsShown);
  return (
    <div className="working-now">
      <button type="button" className="fold-head" aria-expanded={open} onClick={() => setOpen(!open)}>
        <Dots />
        {isStopping ? t('composer.stopping') : t('thread.workingFor', { time, count })}
      </button>
      {shown.length > 0 && (open || !asking) && (
        <ol start={Math.max(1, count - shown.length + 1)}>
          {shown.map((step, at) => (
            <li key={String(count - shown.length + at)} aria-current={at === shown.length - 1 ? 'step' : undefined}>
              {open ? step : clip(step, stepLength)}
            </li>
          ))}
        </ol>
      )}
    </div>
  );
}

/**
 * Keeps the room of what stood here while the agent worked, until another message comes. The text above would jump as its
 * reader is at the last words.
 */
function useKeptRoom(works: boolean, after: string) {
  const element = useRef<HTMLDivElement>(null);
  const [room, setRoom] = useState({ after, height: 0 });
  const minHeight = room.after === after ? room.height : 0;
  useLayoutEffect(() => {
    const height = works ? (element.current?.offsetHeight ?? 0) : 0;
    if (height > minHeight) setRoom({ after, height });
  });
  return { ref: element, style: { '--kept-room': `${minHeight}px` } as CSSProperties };
}

interface WorkingIndicatorProps {
  working: Working | null;
  /** When the record arrived, in ms of this device. */
  workingAt: number;
  thinking?: boolean;
  /** The agent waits for the user's answer. */
  asking?: boolean;
  /** Shows the key that stops the turn. */
  stop?: boolean;
  /** The last message. */
  after?: string;
}

/** What the agent is doing now, under the last message. */
export function WorkingIndicator(props: WorkingIndicatorProps) {
  const { working, workingAt, thinking, asking = false, stop, after = '' } = props;
  const t = useTranslate();
  const isStopping = useStore(useContext(TurnStopContext).key, (key) => key.isStopping);
  const works = working !== null || thinking || stop;
  const room = useKeptRoom(Boolean(works), after);
  return (
    <div className="working-room" {...room}>
      {works && (
        <div className="working-line">
          {stop && <TurnStop />}
          {working && <WorkingSteps {...{ working, workingAt, asking, isStopping }} />}
          {!working && thinking && <Dots />}
          {!working && isStopping && t('composer.stopping')}
        </div>
      )}
    </div>
  );
}
