/*
 * Offers named text patterns and runs them with fixed functions, so the same text gives the same
 * result. Nothing is offered until the samples fill the list, and running a pattern that is not
 * offered answers 404.
 */
import { HttpError } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';

interface Pattern {
  name: string;
  label: string;
  kind: 'tone' | 'answers' | 'message';
  /**
   * In the samples, "answers" patterns return `replies` and ignore the text; the other kinds
   * return one `text`.
   */
  run(text: string): { text: string } | { replies: string[] };
}

const samplePatterns: Pattern[] = [
  { name: 'polite', label: 'More polite', kind: 'tone', run: (text) => ({ text: `${text}, please. Thank you!` }) },
  { name: 'short', label: 'Shorter', kind: 'tone', run: (text) => ({ text: text.split(' ').slice(0, 3).join(' ') }) },
  {
    name: 'other-answers',
    label: 'Other answers',
    kind: 'answers',
    run: () => ({ replies: ['Show me the diff first', 'Not today', 'What could go wrong?'] }),
  },
  { name: 'gist', label: 'Sum up', kind: 'message', run: (text) => ({ text: text.split(/(?<=[.!?])\s/)[0] ?? text }) },
];

/** Rewrites and other answers, which a real server gets from a model. */
export const patterns = defineSubject({
  state: () => ({ offered: [] as Pattern[] }),
  // The routes hold on to this one array, so add to it in place, as `samples` does. Assigning a
  // new array to the state would not reach them.
  routes: ({ offered }) => [
    get('/patterns', () => ({ patterns: offered.map(({ name, label, kind }) => ({ name, label, kind })) })),
    post('/patterns/run', ({ body }) => {
      const pattern = offered.find(({ name }) => name === body.pattern);
      if (!pattern) throw new HttpError(404, 'no such pattern');
      return pattern.run(String(body.text));
    }),
  ],
  samples: ({ offered }) => offered.push(...samplePatterns),
});
