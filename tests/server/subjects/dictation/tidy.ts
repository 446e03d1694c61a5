/*
 * Cleans dictated text by pattern and rewords it in a chosen register, checks text against a table
 * of misheard phrases, and offers fixed replies. Cleaning runs first, the register works on its
 * result, and tidying and drafting share that path. The register last sent with is kept by
 * session, and a session without one gets 'plain'.
 */
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';

const registers: Record<string, { label: string; rewrite(text: string): string }> = {
  plain: { label: 'Plain', rewrite: (text) => text },
  friendly: { label: 'Friendly', rewrite: (text) => `Hi! ${text} 🙂` },
  brief: { label: 'Brief', rewrite: (text) => text.replace(/\b(?:I think|maybe|just|really|probably) /gi, '') },
  firm: { label: 'Firm', rewrite: (text) => `To be clear: ${text}` },
};

/** Takes out fillers and repeats, and makes a sentence of the rest. */
function cleanUp(text: string): string {
  const words = text
    .replace(/\b(?:u+m+|u+h+|erm|you know|i mean|basically)\b,? ?/gi, '')
    .replace(/\b(\w+(?: \w+){0,2}) \1\b/gi, '$1')
    .replace(/\bi\b/g, 'I')
    .trim();
  // If nothing is left, the result stays empty instead of becoming a lone full stop.
  return /[.!?]$/.test(words) || !words ? words : `${words}.`;
}

function rewrite(text: string, register: unknown): string {
  const capitalised = (words: string) => words.charAt(0).toUpperCase() + words.slice(1);
  const clean = capitalised(cleanUp(text));
  // Capitalised again because a rewrite can drop the first word: brief turns "Maybe we go." into
  // "we go.". An unknown register leaves the cleaned text as it is.
  return capitalised(registers[String(register)]?.rewrite(clean) ?? clean);
}

const quickReplies = ['Sounds good!', 'Can we make it a bit later?', 'Let me check and get back to you.', 'Thanks!'];

/** The check of dictated words, tidied messages to people, and drafted replies. */
export const tidy = defineSubject({
  state: () => ({
    /** Words that the check doubts, in lower case, each with what it takes them to mean. */
    misheard: {} as Record<string, string>,
    /** The register last sent with, by session. */
    lastSent: new Map<string, string>(),
  }),
  routes: (state) => [
    post('/voice/check', ({ body }) => {
      const text = String(body.text).toLowerCase();
      const doubt = Object.entries(state.misheard).find(([heard]) => text.includes(heard));
      // `doubt` is a pair of heard and meant words, which the spread hands to `replace` as its two
      // arguments. Only the first occurrence is replaced, and the gist is in lower case like the
      // text it was matched in.
      return doubt ? { sure: false, gist: text.replace(...doubt), spoken: Boolean(body.say) } : { sure: true };
    }),
    post('/voice/tidy', ({ body }) => {
      const tidied = rewrite(String(body.text), body.intent);
      // "Thanks." in plain comes back unchanged and is clean, while "thanks" becomes "Thanks." and
      // counts as messy.
      if (tidied === body.text) return { messy: false, why: 'clean' };
      return { messy: true, tidy: tidied, spoken: Boolean(body.say) };
    }),
    get('/voice/tidy/intents', ({ query }) => ({
      intents: Object.entries(registers).map(([key, { label }]) => ({ key, label })),
      default: 'plain',
      last: state.lastSent.get(query.get('session') ?? '') ?? 'plain',
      draft: true,
    })),
    post('/voice/tidy/sent', ({ body }) => void state.lastSent.set(String(body.session), String(body.intent))),
    post('/voice/tidy/draft', ({ body }) => ({
      draft: rewrite(String(body.hint ?? 'That works for me, see you then'), body.intent),
      replies: quickReplies.slice(0, Number(body.suggest ?? 0)),
    })),
  ],
  samples(state) {
    state.misheard = { 'pool request': 'pull request', 'the text suite': 'the test suite' };
  },
});
