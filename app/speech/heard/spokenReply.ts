import { plainPhrase } from '~/speech/answers/wholePhrase';
import { replyWords } from './replyWords';
import { type SpokenCommand, spokenCommand } from './spokenCommands';

/** A pattern for any phrase of some lists. Longer ones come first, as they may begin with others. */
const anyOf = (...lists: (string | undefined)[]) => {
  const phrases = lists.flatMap((list) => list?.split(',') ?? []).map(plainPhrase);
  const longestFirst = phrases.sort((a, b) => b.length - a.length);
  return String.raw`(?<!\p{sc=Latn})(?:${longestFirst.join('|')})(?!\p{sc=Latn})`;
};
const onlyOf = (...lists: (string | undefined)[]) => new RegExp(`^(?:${anyOf(...lists)} ?)+$`, 'u');

const patterns = replyWords.map(({ fine, wrong, not, around, afterYes, afterNo }) => ({
  judgement: fine ? onlyOf(fine, wrong, not, around) : undefined,
  saysHow: new RegExp(anyOf(fine, wrong), 'u'),
  negation: new RegExp(anyOf(wrong, not), 'gu'),
  afterYes: onlyOf(afterYes, fine, around),
  afterNo: onlyOf(afterNo),
}));

/** What people say of the words that they are asked about: "Das ist nicht gut" is a no, and "Das ist nicht falsch" may be anything. */
export function judgementIn(said: string): 'yes' | 'no' | null {
  const words = plainPhrase(said);
  for (const { judgement, saysHow, negation } of patterns) {
    if (!judgement?.test(words) || !saysHow.test(words)) continue;
    const negations = words.match(negation)?.length ?? 0;
    if (negations < 2) return negations ? 'no' : 'yes';
  }
  return null;
}

/** What changes no answer, as in "Um, no", "Mejor cancela" and "Use mine". */
const interjections = new RegExp(
  `${anyOf(
    'um, uh, oh, ah, well, sorry, actually, just, please, ach, äh, ähm, bitte, lieber, ay, uy, perdona, euh, mince, pardon, plutôt',
    'ehm, scusa, öh, åh, oj, förlåt, hellre',
  )} ?|^(?:bon|finalement|mejor|anzi|doch|forresten|use|nimm|usa|prends|ta) (?=.)` +
    '|^(?:啊|哎呀?|不好意思|还是|先|あっ?|えっと|ごめん|やっぱり)+(?=.)',
  'gu',
);

/** The answer that a phrase without blanks begins with. "对不对" and "好不好" ask, and "不取消" cancels nothing. */
const unspacedAnswer =
  /^(好的|好吧|是的|不对|不(?=[不别])|[对好嗯](?!不)|等等|等一下|稍等|停|算了|取消|はい|うん|ええ|いいえ|いえ|いや|ううん|(?:ちょっと)?待って|まだ|ストップ)(.+)$/u;

const longestFirstPart = 4;

/** "Don't forget", "noch nicht abbrechen" and "non annullare" say the opposite of what they end with. */
const isTurned = (first: string, more: string) =>
  /(?:dont|nicht)$/.test(first) || (first === 'non' && /^\S+are\b/.test(more));

/** The ways to divide words into a first answer and what follows it. Not every recogniser writes marks. */
function divisions(words: string): [string, string][] {
  const [, unspaced, more] = unspacedAnswer.exec(words) ?? [];
  if (unspaced && more) return [[unspaced, more.trim()]];
  const each = words.split(' ');
  const lengths = Array.from({ length: Math.min(longestFirstPart, each.length - 1) }, (_, at) => at + 1);
  return lengths.map((length) => [each.slice(0, length).join(' '), each.slice(length).join(' ')]);
}

const objections = ['stop', 'cancel', 'drop', 'again', 'wait', 'no'] as const;
/** After an objection, only the user's own words may still be sent. */
const afterObjection: readonly SpokenCommand[] = [...objections, 'mine'];
const isObjection = (answer: SpokenCommand) => objections.some((one) => one === answer);

const joiner = String.raw`(?:and|also|but|y|e|ed|pero|et|aussi|mais|und|auch|aber|ma|och|men)(?!\p{L})`;
const between = new RegExp(String.raw`^(?:(?:that|this|it)(?= .)|${joiner})\s*`, 'iu');

/** "Yes. Is that okay?", "Ist das gut?" and "对不对" answer nothing, also without marks. */
const asks = /[?？]\s*$|^\S+ (?:is|(?:do|can) (?:i|you))\b|^(?:ist (?:das|es)|hast du|(?:är|blir) det) |(.)不\1/i;

/** Answers are short, and long texts take long to compare. */
const longestReply = 80;

/**
 * The command with which the user answers the app, which asks something or counts down. Of several answers the last one counts,
 * as in "Yes, no, wait", and words that add nothing may follow: "Yes, that's what I want."
 */
export function spokenReply<Command extends SpokenCommand>(heard: string, ...among: Command[]): Command | null {
  if (heard.length > longestReply || asks.test(heard)) return spokenCommand(heard, ...among);
  const isAsked = among.some((command) => command === 'yes');
  const read = (given: string, allowed: readonly SpokenCommand[]): SpokenCommand | null => {
    const whole = spokenCommand(given, ...allowed);
    if (whole) return whole;
    const words = given.replace(interjections, '').trim();
    if (words !== given) return read(words, allowed);
    const judgement = isAsked ? judgementIn(words) : null;
    if (judgement && allowed.includes(judgement)) return judgement;
    for (const [first, more] of divisions(words)) {
      const answer = spokenCommand(first, 'yes', 'agreed', 'send', ...objections);
      if (!answer) continue;
      const isNo = isObjection(answer);
      const mayFollow = isNo ? allowed.filter((one) => afterObjection.includes(one)) : allowed;
      const next = isTurned(first, more) ? null : read(more.replace(between, ''), mayFollow);
      // "Don't send mine" and "Never mind, leave it" send nothing. "No, send mine" does, also after a "wait".
      const isRefused = next === 'mine' && isNo && answer !== 'no' && !goesOnAfterNo(more);
      if (isRefused) return allowed.includes('wait') ? 'wait' : null;
      if (next) return next;
      const addsNothing = patterns.some(({ afterYes, afterNo }) => (isNo ? afterNo : afterYes).test(more));
      // "It is you" may be the message said anew.
      if (addsNothing && answer !== 'agreed' && allowed.includes(answer)) return answer;
    }
    return null;
  };
  const allowed = among.some((command) => command === 'cancel') ? [...among, 'drop' as const] : among;
  const reply = read(plainPhrase(heard), allowed);
  return (reply === 'drop' ? 'cancel' : reply) as Command | null;
}

/** A yes or no, and what it goes on with after a mark or before a joining word. */
const answerAndMore = new RegExp(String.raw`^(.+?)(?:[,.!;、，。！；]+\s*|\s+(?=${joiner}))(.*[\p{L}\p{N}].*)$`, 'isu');

/** Only a plain yes goes on with any words: "Absolutely not" is none. */
const yesAndMore = [
  answerAndMore,
  /^(yes|yeah|yep|okay|ok|sí|oui|ouais|ja|sì)\s+(.+)$/isu,
  /^(はい|是的|对的)(.*[\p{L}\p{N}].*)$/su,
];

/** What a yes goes on with, as in "Yes, and the charts too" and "Yes, for six". */
export function afterYes(heard: string): string | undefined {
  for (const pattern of yesAndMore) {
    const [, yes = '', more] = pattern.exec(heard.trim()) ?? [];
    if (spokenCommand(yes, 'yes', 'agreed')) return more;
  }
  return undefined;
}

/** Where the recogniser writes no marks, the no is the first word, or what the text begins with. */
const noAndMore = [
  /^([^,.!?;:、，。！？；：]+)[,.!;:、，。！；：].*[\p{L}\p{N}]/su,
  /^(\S+)\s[^,.!?;:、，。！？；：]+$/u,
  /^(いいえ|違います|違う|不是|不对|不對)[^,.!?;:、，。！？；：]+$/u,
];

/** Whether a no goes on, as in "No, for six". Then it corrects the message that the app asks about. */
export const goesOnAfterNo = (heard: string): boolean =>
  noAndMore.some((pattern) => spokenCommand(pattern.exec(heard.trim())?.[1] ?? '', 'no') !== null);
