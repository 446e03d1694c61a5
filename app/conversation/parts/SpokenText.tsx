import { type MouseEvent, type ReactNode, use, useContext } from 'react';
import { ThreadActionsContext } from '~/conversation/actions/context';
import { ThreadRuntimeContext } from '~/conversation/context/threadRuntime';
import { useMessage, useRowItem } from '~/conversation/rows/Messages';
import { messageSentences, useShownSentence } from '~/conversation/voice/reading/sentences';
import { alignSpoken, type SpokenPart } from '~/core/thread/spoken/alignSpoken';
import type { SentenceTimeline } from '~/core/thread/spoken/sentenceTimeline';
import { blockEndMark, blockStartMark } from '~/core/thread/spoken/speakable';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { classNames } from '~/lib/dom/classNames';
import { useLongPress } from '~/shell/gestures/useLongPress';

const holdMs = 450;

const isInteractive = (target: EventTarget) =>
  target instanceof Element &&
  target.closest('a, button, input, textarea, select, code, pre, [role="button"]') !== null;

/** Code blocks and tables have their own margins, which the line breaks around them would double. */
function leadOf({ lead, text }: SpokenPart, previous?: SpokenPart): string {
  const besideBlock = text.startsWith(blockStartMark) || previous?.text.startsWith(blockStartMark);
  return besideBlock || lead.includes(blockEndMark) ? lead.replace(/^\n+|\n+$/g, '') : lead;
}

interface SentenceProps {
  render: (text: string) => ReactNode;
  part: SpokenPart;
  lead: string;
  /** "said", "now", "missed" or empty. */
  mark: string;
  onHold?: (part: SpokenPart) => void;
}

function Sentence({ render, part, lead, mark, onHold }: SentenceProps) {
  const hold = useLongPress(onHold && (() => onHold(part)), {
    ms: holdMs,
    vibrationMs: 20,
    ignores: isInteractive,
    shared: true,
  });
  const isBlock = part.text.includes(blockStartMark);
  const before = render(lead);
  return (
    <>
      {mark === 'missed' && lead.trim() ? <span className="missed">{before}</span> : before}
      <span {...hold} className={classNames('sentence', mark, isBlock && 'block')} data-i={part.i}>
        {render(part.text)}
      </span>
    </>
  );
}

interface SentencesProps extends Pick<SentenceProps, 'render' | 'onHold'> {
  text: string;
  sentences: string[];
  markOf: (first: number, last: number) => string;
  /** The class of the text after the last sentence. */
  tailMark: string;
}

function Sentences({ text, sentences, markOf, tailMark, render, onHold }: SentencesProps) {
  const { parts, tail } = alignSpoken(text, sentences);
  return (
    <>
      {parts.map((part, at) => (
        <Sentence
          key={part.i}
          render={render}
          part={part}
          lead={leadOf(part, parts[at - 1])}
          mark={markOf(part.i, part.i + part.span - 1)}
          onHold={onHold}
        />
      ))}
      {tail && <span className={`sentence ${tailMark}`}>{render(tail)}</span>}
    </>
  );
}

/** Returns a function that makes some sentences of the current message the reply target, where replying is possible. */
function useReplyToSentence(sentences: string[]) {
  const { id } = useMessage();
  const { message } = useRowItem();
  const actions = useContext(ThreadActionsContext);
  if (!actions?.canWrite) return undefined;
  return ({ i, span }: SpokenPart) => {
    const text = sentences
      .slice(i, i + span)
      .join(' ')
      .trim();
    if (!text) return;
    getSelection()?.removeAllRanges();
    actions.replyTo({ id, text, name: message?.sender?.name ?? message?.peer?.name });
  };
}

/** The index of the sentence that a click asks to hear, unless it was meant for a link or for selecting text. */
function tappedSentence({ button, detail, target }: MouseEvent): number | undefined {
  if (button !== 0 || detail !== 1 || isInteractive(target) || getSelection()?.toString().trim()) return undefined;
  const sentence = target instanceof Element && target.closest<HTMLElement>('.sentence[data-i]');
  return sentence ? Number(sentence.dataset.i) : undefined;
}

interface LiveTextProps {
  text: string;
  /** Draws a part of the text. */
  render: (text: string) => ReactNode;
  clock: SentenceTimeline;
  session: string;
}

/** A reply while it is read aloud. A tap on a sentence moves the voice there; a hold replies to it. */
export function LiveText({ text, render, clock, session }: LiveTextProps) {
  const { sentences } = clock;
  const element = use(ThreadRuntimeContext)?.liveText;
  const { shown, jumpTo } = useShownSentence(session, clock);
  const replyTo = useReplyToSentence(sentences);

  const markOf = (first: number, last: number) => {
    if (last < shown) return 'said';
    return first <= shown ? 'now' : '';
  };
  const onClick = (event: MouseEvent) => {
    const index = tappedSentence(event);
    if (session && index !== undefined) void jumpTo(index);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a shortcut for pointers
    // biome-ignore lint/a11y/useKeyWithClickEvents: the player's keys and seek line do the same by keyboard
    <div ref={element} className="line-text live-text" data-session={session} data-taps onClick={onClick}>
      <Sentences
        text={text}
        render={render}
        sentences={sentences}
        markOf={markOf}
        tailMark="pending"
        onHold={replyTo}
      />
    </div>
  );
}

interface ResumableTextProps extends Pick<LiveTextProps, 'text' | 'render'> {
  /** The id of the spoken reply. */
  id: Id;
  /** The first sentence that was not heard. */
  from: number;
  /** Its sentences, if the message carries them. */
  known?: string[];
}

/** A reply whose reading was stopped part-way, with the missed sentences marked. */
export function ResumableText({ text, render, id, from, known }: ResumableTextProps) {
  const { session } = useRowItem();
  const fetched = useLoad(known?.length ? null : [session, id], () => messageSentences(session, id));
  const sentences = known?.length ? known : fetched.data;
  const markOf = (_first: number, last: number) => (last >= from ? 'missed' : '');
  return (
    <div className={sentences?.length ? 'line-text resumable' : 'line-text'} data-rid={id}>
      {sentences?.length ? (
        <Sentences text={text} render={render} sentences={sentences} markOf={markOf} tailMark="missed" />
      ) : (
        render(text)
      )}
    </div>
  );
}
