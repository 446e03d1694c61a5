/*
 * Checks how spoken answers are understood, by listing sentences under the outcome each should
 * have, per language. There are three situations: a message counting down, which goes through
 * `parseVoiceCommand`, and two questions, which go through `verdictOn`. Each situation reduces its
 * result to the same set of outcomes, and `wrongOnes` collects the sentences that came out
 * differently. A test expects that collection to be empty, so one failure shows all the wrong
 * sentences of a language together.
 */
import { expect, test } from 'vitest';
import { type Language, languages } from '~/i18n/languages';
import { parseVoiceCommand, type VoiceCommand } from '~/speech/dictation/spokenEditing';
import { verdictOn } from './verdict';

// What people answer the app, and what comes of it, each as good recognisers write it and as phones do. A new fault adds a sentence.

type Outcome =
  'dropped' | 'waits' | 'ends' | 'sent' | 'tidied sent' | 'own sent' | 'added and sent' | 'waits with these words';
/**
 * Sentences under one outcome are separated by " · ", spaces included. A language may leave
 * outcomes out, and those are then not tested for it.
 */
type Sentences = Partial<Record<Outcome, string>>;

/**
 * Imitates a recogniser that writes neither capitals nor punctuation: "No, one." becomes "no one",
 * which must still be taken as words to add. Apostrophes stay, so "don't" remains one word.
 */
const withoutMarks = (said: string) => said.toLowerCase().replace(/[.,!?。，、！？]/gu, '');

/** Sentences that come out otherwise than they should. Those that only good recognisers write so are named in `marksMatter`. */
function wrongOnes(sentences: Sentences, outcomeOf: (heard: string) => Outcome, marksMatter: string[] = []): string[] {
  // Each sentence is tried as written and again without marks, so "Stop that." is also heard as
  // "stop that". One named in `marksMatter` is tried only as written.
  return Object.entries(sentences).flatMap(([expected, listed]) =>
    listed
      .split(' · ')
      .flatMap((said) => (marksMatter.includes(said) ? said : [said, withoutMarks(said)]))
      .flatMap((heard) => {
        // A right outcome adds nothing to the list; a wrong one adds a line with what was heard,
        // what came of it and what was expected.
        const outcome = outcomeOf(heard);
        return outcome === expected ? [] : `${heard} → ${outcome}, not ${expected}`;
      }),
  );
}

/**
 * Many entries are near misses of a command. "Vergiss es." drops the message, but "Vergiss es
 * nicht." is text to add; "Not yet." waits, but "Not yet on production." is added and sent. The
 * English list also holds German sentences, so commands must be recognised in a language other
 * than the one set. When a sentence is added, its closest opposite is worth adding too.
 */
const countdown: Record<Language, Sentences> = {
  en: {
    dropped: `Cancel that. · Cancel it, please. · Cancel that, forget it. · Forget it. · Oh, never mind. · Vergiss es.`,
    waits: `Wait, don't send it! · Hold on a second. · Not yet. · Oh no. · No, not that one. · Give me a second. · Do not send that. · Warte, noch nicht senden.`,
    ends: 'Stop that.',
    sent: 'Okay, send it. · Alright, send it now. · Um, send that.',
    'added and sent': `No, one. · Not now, tomorrow. · Not yet on production. · Cancel that other job. · Sorry, on staging. · Actually, stop the old server first. · Vergiss es nicht. · Don't forget. · Please don't cancel. · Yes, send it. · Please send it. · Send it to Anna. · No, that's not what I said.`,
  },
  de: {
    dropped: 'Vergiss das. · Brich ab.',
    waits: 'Nicht jetzt. · Warte, ich bin noch nicht fertig. · nein schick es nicht · Schick das noch nicht ab.',
    'added and sent': 'Vergiss es nicht. · Noch nicht abbrechen. · Das ist nicht gut. · Lass es an.',
  },
  es: {
    dropped: 'Déjalo. · Cancélalo. · Mejor cancela.',
    waits: 'Ahora no. · Espera, no he terminado. · no no lo mandes todavía',
    'added and sent': 'No está mal. · Espera a mañana. · No importa.',
  },
  fr: {
    dropped: 'Finalement non. · Finalement, annule. · Bon, laisse tomber.',
    waits: 'Pas maintenant. · Attends, j’ai pas fini. · non n’envoie pas ça',
    'added and sent': 'C’est pas mal. · Pas aujourd’hui. · Peu importe.',
  },
  it: {
    dropped: 'Lascia stare. · Anzi no.',
    waits: 'Non adesso. · Aspetta, non ho finito. · no non mandarlo ancora',
    'added and sent': 'Non è male. · Non annullare. · Aspetta domani. · Non importa.',
  },
  sv: {
    dropped: 'Strunta i det. · Nej förresten.',
    waits: 'Inte nu. · Vänta, jag är inte klar. · nej skicka inte det',
    'added and sent': 'Glöm inte brödet. · Inte i dag. · Det kvittar.',
  },
  zh: {
    dropped: '还是算了。 · 不发了。 · 好吧算了',
    waits: '先不要发。 · 稍等一下。 · 等一下我还没说完',
    'added and sent': '不取消 · 先发给小王。 · 没事。',
  },
  ja: {
    dropped: 'やっぱりいい。 · なんでもない。',
    waits: 'やめて。 · 待ってまだ終わってない · やっぱり送らないで',
    'added and sent': 'まだ来ていない。 · 明日まで待って。 · 砂糖なしで。',
  },
};

/**
 * Several commands share an outcome here: cancel, undo and clear all drop the message. Words that
 * are no command count as text, which joins the message before it goes out. The record covers
 * every command kind, so a new kind does not compile until its outcome is chosen.
 */
const inCountdown: Record<VoiceCommand['kind'], Outcome> = {
  cancel: 'dropped',
  undo: 'dropped',
  clear: 'dropped',
  wait: 'waits',
  stop: 'ends',
  send: 'sent',
  text: 'added and sent',
};

test.each(languages)('while a message counts down, in %s', (language) => {
  // The 'counting' argument selects the countdown's reading of the words, so these expectations
  // say nothing about how the same sentence is taken elsewhere.
  const outcomeOf = (heard: string) => inCountdown[parseVoiceCommand(heard, language, 'counting').kind];
  expect(wrongOnes(countdown[language], outcomeOf)).toEqual([]);
});

/**
 * The message both questions are about. The second one replaces the gist with a tidied text.
 */
const message = { words: 'book a table for six', gist: 'Book a table for six.' };

/**
 * Translates a verdict into the outcome names of the lists, for both questions.
 */
function answerTo(asked: Parameters<typeof verdictOn>[0], heard: string): Outcome {
  const verdict = verdictOn(asked, heard);
  switch (verdict.kind) {
    case 'more':
      // Further words go out with the message only if the verdict is sure of them. Otherwise they
      // are kept and the message waits, as with "No, for four.", which corrects the message
      // without confirming it.
      return verdict.isSure ? 'added and sent' : 'waits with these words';
    case 'wait':
      return 'waits';
    // Being asked to say it again and cancelling look alike here, so these lists cannot tell the
    // two verdicts apart.
    case 'again':
    case 'cancel':
      return 'dropped';
    case 'end':
      return 'ends';
    case 'tidied':
      return 'tidied sent';
    case 'own':
      return 'own sent';
    // Any verdict kind not named above counts as sent. Unlike in the countdown's record, the
    // compiler does not ask for a new kind to be placed, so it needs a case of its own if it means
    // something else.
    default:
      return 'sent';
  }
}

/**
 * A bare yes sends, and a yes with more behind it adds that first: "Yes, and near a window." A
 * bare no drops the message, while a no with a correction keeps the words and waits. A question is
 * no consent either: "Ist das richtig?" waits, although it holds the word for "right".
 */
const didYouMean: Record<Language, Sentences> = {
  en: {
    sent: `Yes, that's what I want. · yes do that · Yes, you can send it. · Ja, so ist es gut. · Oh yes, please.`,
    'added and sent': 'Yes, and near a window. · Yes, one. · Yes. Is that okay?',
    dropped: `No, that's not right. · No, not quite. · No, it's not. · That's not right. · Um, no. · Forget it.`,
    waits: `Wait, don't send it. · Correct that.`,
    'waits with these words': `No, for four. · No, that's not what I said.`,
  },
  de: {
    sent: 'Das habe ich gemeint. · ja das wollte ich sagen · ja so passt das · Ja, du hast richtig verstanden.',
    dropped: 'Nicht ganz. · Das habe ich nicht gemeint.',
    'added and sent': 'Ja, schick alles.',
    'waits with these words': 'Mach es besser. · Ich war hier. · Ist das richtig?',
  },
  es: {
    sent: 'Eso quería decir. · sí es justo eso · Adelante.',
    dropped: 'Qué va. · No, no es exactamente eso.',
    'added and sent': 'Sí, la azul.',
    'waits with these words': 'No es mucho. · Hazlo mejor.',
  },
  fr: {
    sent: 'C’est bien ça. · oui c’est ce que je voulais dire · Vas-y.',
    dropped: 'C’est pas ça. · Pas tout à fait.',
    'added and sent': 'Oui, envoie tout.',
    'waits with these words': 'Ça va bien. · Fais mieux.',
  },
  it: {
    sent: 'Sì, intendevo quello. · proprio così · Vai.',
    dropped: 'Non proprio. · Hai capito male.',
    'added and sent': 'Sì, quello blu.',
    'waits with these words': 'Non è molto. · Va via.',
  },
  sv: {
    sent: 'ja det gjorde jag · Just det. · Så är det.',
    dropped: 'Stämmer inte. · Nej, inte riktigt.',
    'added and sent': 'Ja, den blå.',
    'waits with these words': 'Jag är här. · Inte i dag.',
  },
  zh: {
    sent: '对就是这个意思 · 好的发吧 · 就是这样。',
    dropped: '不是这个意思。 · 听错了。',
    'added and sent': '对，还有发票。',
    'waits with these words': '发个好的。 · 对不对',
  },
  ja: {
    sent: 'はい送って · うん、それでいい。 · お願いします。',
    dropped: 'いや違う · そうじゃない。',
    'added and sent': 'はい、青いの。',
    'waits with these words': 'え？ · 二つお願いします。 · もっと送って。',
  },
};

test.each(languages)('to “Did you mean …?”, in %s', (language) => {
  // The language only picks the list; `verdictOn` is not told which one is being spoken.
  const outcomeOf = (heard: string) => answerTo(message, heard);
  // This Chinese sentence is tried only with its marks. Its comma is what sets the yes apart from
  // the words that follow, as there are no spaces to do so.
  expect(wrongOnes(didYouMean[language], outcomeOf, ['对，还有发票。'])).toEqual([]);
});

/**
 * The same words can end differently here than after "Did you mean …?". "No, that's not right."
 * drops the message there but only waits here, and a yes with an addition, such as "Yes, and at
 * six.", waits with these words instead of going out. A plain refusal such as "No, thanks." turns
 * down the tidied text only, so the user's own wording is sent.
 */
const sendThisOne: Record<Language, Sentences> = {
  en: {
    'tidied sent': `Send this one. · Yes, send that one. · Yes, that's better. · Ja, das hier senden.`,
    'waits with these words': 'Yes, it reads nicely. · Yes, and at six.',
    'own sent': 'No, send mine. · No, use mine. · Wait, no, mine. · No, thanks.',
    waits: `No, that's not right. · That's not right. · Don't send mine. · Never mind, leave it.`,
    dropped: 'Forget it.',
  },
  de: {
    'tidied sent': 'Geglättet senden. · ja viel besser',
    'own sent': 'Das Original senden. · Nein, schick meins. · Lass es so. · Lass das Original.',
    waits: 'Das ist nicht gut.',
    'waits with these words': 'Ja, und liebe Grüße.',
  },
  es: {
    'tidied sent': 'Enviar pulido. · Sí, así está mejor. · Envíala.',
    'own sent': 'manda el original · Tal cual. · Déjalo tal cual.',
    waits: 'Mejor no. · No me gusta. · No envíes la mía.',
    'waits with these words': 'Sí, pero con un saludo.',
  },
  fr: {
    'tidied sent': 'Envoyer au propre. · Oui, beaucoup mieux. · Envoie celui-ci.',
    'own sent': 'La mienne. · Laisse tel quel. · Laisse l’original.',
    waits: 'C’est pas bon.',
    'waits with these words': 'Oui, mais avec une formule.',
  },
  it: {
    'tidied sent': 'Invia ripulito. · Sì, molto meglio. · Manda questo.',
    'own sent': 'no manda il mio · Così com’è.',
    waits: 'Meglio di no.',
    'waits with these words': 'Sì, ma con un saluto.',
  },
  sv: {
    'tidied sent': 'Skicka putsat. · Ja, det låter bättre. · Skicka den här.',
    'own sent': 'Skicka originalet. · Skicka det jag sa.',
    waits: 'Det är inte bra.',
    'waits with these words': 'Ja, men med en hälsning.',
  },
  zh: {
    'tidied sent': '发送整理版。 · 这个更好。 · 就发这条。',
    'own sent': '用我的。 · 还是发原文',
    waits: '不太好。',
    'waits with these words': '好，但是加个问候。',
  },
  ja: {
    'tidied sent': '整えた文を送信。 · これでお願いします。 · はいこれを送って',
    'own sent': '元の文で。 · そのまま送信して。',
    waits: 'だめです。',
    'waits with these words': 'はい、でも挨拶を入れて。',
  },
};

test.each(languages)('to “Send this one?”, in %s', (language) => {
  // The fields after the spread win over those of `message`, so the verdict is given a tidied text
  // to offer and no gist. The original words stay, since "send mine" refers to them.
  const outcomeOf = (heard: string) => answerTo({ ...message, gist: '', tidy: 'Please book a table for six.' }, heard);
  expect(wrongOnes(sendThisOne[language], outcomeOf)).toEqual([]);
});
