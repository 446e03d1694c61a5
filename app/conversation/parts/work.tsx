import { type ReactNode, useContext, useState } from 'react';
import { useMessage } from '~/conversation/rows/Messages';
import { Printed } from '~/conversation/text/CodeBlock';
import { renderMessageText } from '~/conversation/text/renderMessageText';
import type { ContentPart, StepContent } from '~/conversation/timeline/convertMessage';
import { type Jump, JumpContext } from '~/conversation/viewport/jumpToMessage';
import { matchRanges } from '~/core/search/matchWords';
import { growingSpeakableText } from '~/core/thread/spoken/speakable';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { NotesInSightContext } from './notesInSight';

interface FoldProps {
  className: string;
  head: ReactNode;
  /** What it hides. Somebody who looks for these words finds it open. */
  words: () => string;
  children: ReactNode;
}

/** A one-line heading that expands to show its content. */
function Fold({ className, head, words, children }: FoldProps) {
  const [open, setOpen] = useState(false);
  const { id } = useMessage();
  const watch = useContext(NotesInSightContext);
  const jump = useContext(JumpContext);
  const [followed, setFollowed] = useState<Jump | null>(null);
  if (jump !== followed) {
    setFollowed(jump);
    if (jump?.id === id && jump.terms?.length && matchRanges(words(), jump.terms).length) setOpen(true);
  }
  return (
    <div className={`${className} ${open ? 'open' : ''}`.trim()} ref={open ? watch : undefined}>
      <button type="button" className="fold-head" aria-expanded={open} onClick={() => setOpen(!open)}>
        {head}
      </button>
      {open && children}
    </div>
  );
}

const Caret = () => <span className="fold-caret" aria-hidden="true" />;

interface ThinkingProps {
  text: string;
  /** Notes are converted like the rest of the reply. */
  isNote?: boolean;
}

/** A component, so that only what is unfolded is converted. */
const Thoughts = ({ text, isNote }: ThinkingProps) => renderMessageText(isNote ? text : growingSpeakableText(text));

/** The agent's reasoning, folded; only a mark when its text was withheld. */
export function ThinkingPart({ text, isNote }: ThinkingProps) {
  const t = useTranslate();
  if (!text) {
    return (
      <p className="thought" title={t('thread.thoughtHint')}>
        {t('thread.thought')}
      </p>
    );
  }
  const head = (
    <>
      <Caret />
      {t('thread.thinking')}
    </>
  );
  return (
    <Fold className="thinking" head={head} words={() => text}>
      <div className="fold-body line-text">
        <Thoughts text={text} isNote={isNote} />
      </div>
    </Fold>
  );
}

/** The codes by which programs colour their words, link them and move the cursor. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: each begins with one
const terminalCodes = /\u001b(?:\[[ -?]*[@-~]|\].*?(?:\u0007|\u001b\\))/g;
/** What a program has written over, as it does to show how far a download is. */
const overwritten = /(?<!.).*\r(?=.)/g;

interface OutputProps {
  text: string;
  failed?: boolean;
}

/** What a program has printed, as a terminal shows it in the end. */
export const Output = ({ text, failed }: OutputProps) => (
  <Printed text={text.replace(terminalCodes, '').replace(overwritten, '')} className={failed ? 'failed' : undefined} />
);

const marks: Record<string, { sign: ReactNode; label: TextKey }> = {
  running: { sign: <span className="spinner" />, label: 'thread.stepRunning' },
  done: { sign: '✓', label: 'thread.stepDone' },
  error: { sign: '✕', label: 'thread.stepError' },
  stopped: { sign: '■', label: 'agents.stopped' },
};

function StepMark({ status }: { status: string }) {
  const t = useTranslate();
  const mark = own(marks, status);
  return (
    <span className="step-mark" role="img" aria-label={mark ? t(mark.label) : status}>
      {mark?.sign ?? '·'}
    </span>
  );
}

/** A step's title, which is cut off where there is no room for it. That the step was stopped always shows. */
function StepTitle({ title, stopped, now }: { title: string; stopped?: boolean; now?: boolean }) {
  const t = useTranslate();
  return (
    <span className={now ? 'step-title now' : 'step-title'}>
      <span>{title}</span>
      {stopped && <span> · {t('agents.stopped')}</span>}
    </span>
  );
}

const wordsOf = (part: ContentPart): string => {
  if (part.type === 'step') return [part.tool, part.input, part.output].filter(Boolean).join('\n');
  return part.type === 'text' || part.type === 'reasoning' ? part.text : '';
};

/** One tool call, which expands to its input and output. */
export function ToolStep(step: StepContent) {
  const { tool, title, status, input, output } = step;
  const head = (
    <>
      <StepMark status={status} />
      <StepTitle title={title} stopped={status === 'stopped'} />
    </>
  );
  return (
    <Fold className={own(marks, status) ? `step ${status}` : 'step'} head={head} words={() => wordsOf(step)}>
      <div className="fold-body">
        <p className="step-tool">{tool}</p>
        {input && <Printed text={input} />}
        {output && <Output text={output} failed={status === 'error'} />}
      </div>
    </Fold>
  );
}

/** A run of tool calls and reasoning, folded into one line. */
export function WorkGroup({ parts, children }: { parts: ContentPart[]; children: ReactNode }) {
  const t = useTranslate();
  const steps = parts.filter((part) => part.type === 'step');
  const failed = steps.filter(({ status }) => status === 'error').length;
  const stopped = steps.findLast(({ status }) => status === 'stopped');
  const current = steps.findLast(({ status }) => status === 'running')?.title;
  const head = (
    <>
      {current ? <span className="spinner" /> : <Caret />}
      <span className="work-line">
        <span>
          {t(current ? 'thread.workingSteps' : 'thread.workedSteps', { count: steps.length })}
          {failed > 0 && <span className="failed"> · {t('thread.stepsFailed', { count: failed })}</span>}
        </span>
        {current && <StepTitle now title={current} />}
        {stopped && <StepTitle now stopped title={stopped.title} />}
      </span>
    </>
  );
  return (
    <Fold className="work" head={head} words={() => parts.map(wordsOf).join('\n')}>
      <div className="fold-body">{children}</div>
    </Fold>
  );
}
