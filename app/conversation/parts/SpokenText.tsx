import { renderMessageText } from '~/conversation/text/renderMessageText';
import { alignSpoken, type SpokenPart } from '~/core/thread/alignSpoken';
import { currentSentence } from '~/core/thread/followAlong';
import type { SentenceTimeline } from '~/core/thread/sentenceTimeline';
import { blockEndMark, blockStartMark } from '~/core/thread/speakable';
import { useTicker } from '~/lib/clock';

const readMs = 250;

/** Code and tables bring their own distance: the line breaks around them would double it. */
function leadOf({ lead, text }: SpokenPart, previous?: SpokenPart): string {
  const besideBlock = text.startsWith(blockStartMark) || previous?.text.startsWith(blockStartMark);
  return besideBlock || lead.includes(blockEndMark) ? lead.replace(/^\n+|\n+$/g, '') : lead;
}

interface SentenceProps {
  part: SpokenPart;
  previous?: SpokenPart;
  /** Where the voice is, as a class. */
  mark: string;
}

function Sentence({ part, previous, mark }: SentenceProps) {
  const isBlock = part.span > 1 || part.text.startsWith(blockStartMark);
  return (
    <>
      {renderMessageText(leadOf(part, previous))}
      <span className={['sentence', mark, isBlock && 'block'].filter(Boolean).join(' ')} data-i={part.i}>
        {renderMessageText(part.text)}
      </span>
    </>
  );
}

interface SentencesProps {
  text: string;
  sentences: string[];
  markOf: (first: number, last: number) => string;
  /** How the text that no sentence covers is marked. */
  rest: string;
}

function Sentences({ text, sentences, markOf, rest }: SentencesProps) {
  const { parts, tail } = alignSpoken(text, sentences);
  return (
    <>
      {parts.map((part, at) => (
        <Sentence
          key={`${part.i}${part.text.startsWith(blockStartMark) ? 'b' : ''}`}
          part={part}
          previous={parts[at - 1]}
          mark={markOf(part.i, part.i + part.span - 1)}
        />
      ))}
      {tail && <span className={`sentence ${rest}`}>{renderMessageText(tail)}</span>}
    </>
  );
}

interface LiveTextProps {
  text: string;
  clock: SentenceTimeline;
  session: string;
}

/** A reply while it is read aloud, with the sentence that is heard now. */
export function LiveText({ text, clock, session }: LiveTextProps) {
  const now = useTicker(!clock.paused, readMs);
  // A clock that has just been set is newer than the last reading.
  const shown = currentSentence(clock, Math.max(now, clock.anchorMs));
  const markOf = (first: number, last: number) => {
    if (last < shown) return 'said';
    return first <= shown ? 'now' : '';
  };
  return (
    <div className="line-text live-text" data-session={session}>
      <Sentences text={text} sentences={clock.sentences} markOf={markOf} rest="pending" />
    </div>
  );
}

interface ResumableTextProps {
  text: string;
  /** The spoken record of the reply. */
  id: number;
  /** The first sentence that was not heard. */
  from: number;
  sentences: string[];
}

/** A reply whose reading was stopped half-way, with what was missed. */
export const ResumableText = ({ text, id, from, sentences }: ResumableTextProps) => (
  <div className="line-text resumable" data-rid={id}>
    <Sentences text={text} sentences={sentences} markOf={(_, last) => (last >= from ? 'missed' : '')} rest="missed" />
  </div>
);
