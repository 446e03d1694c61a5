import { flushSync } from 'react-dom';
import { FollowAlongScroller } from '~/conversation/viewport/FollowAlongScroller';
import { cancelSentenceDrag, setSentenceDrag } from '~/speech/follow/sentenceDrag';
import { compare, type Figure, settle, until } from '../figures';
import { openThread } from './openThread';
import { benchMessage, benchTalk } from './talk';

const sentences = Array.from(
  { length: 30 },
  (_, at) => `The tide turns for time number ${at + 1}, and the boats leave.`,
);

/** A thread of this many messages whose last reply is being read. */
async function readAmong(count: number) {
  const thread = await openThread();
  const reply = benchMessage(count - 1, sentences.join(' '));
  thread.snapshot([...benchTalk(count - 1), reply]);
  thread.tell('live', { id: reply.id, sentences, offsets: sentences.map((_, at) => at), elapsed: 0, paused: true });
  await until(() => thread.rows() === count && thread.place.querySelector('.live-text') !== null);
  await settle();

  const view = thread.place.querySelector<HTMLElement>('.viewport');
  const text = thread.place.querySelector<HTMLElement>('.live-text');
  if (!view || !text) throw new Error('The reply is not being read.');
  // The page's own scroller steps by its timer. This one does the same work when the bench says so.
  const scroller = new FollowAlongScroller(view, {
    spokenSentence: () => text.querySelector('.sentence.now'),
    hasNews: () => false,
    onFootChange() {},
    onFollowChange() {},
  });
  let sentence = 0;
  return {
    calls: 60,
    run() {
      sentence = (sentence + 1) % sentences.length;
      // A held drag moves the highlight the way the clock does, without waiting for it.
      flushSync(() =>
        setSentenceDrag({
          reply: '',
          session: text.dataset.session ?? '',
          sentence,
          pos: sentence,
          words: '',
          phase: 'sent',
          at: 0,
        }),
      );
      scroller.showSentence(true);
    },
    close() {
      scroller.end();
      thread.close();
    },
  };
}

/** One step of following along (move the highlight, measure, scroll) among 2,000 messages, against among 60. */
export async function speechStep(): Promise<Figure[]> {
  const [long, short] = [await readAmong(2_000), await readAmong(60)];
  const figure = await compare('speech.step', long, short);
  cancelSentenceDrag();
  long.close();
  short.close();
  return [figure];
}
