/** What people of a language say around an answer to the app, or in place of one. */
interface ReplyWords {
  /** "Das habe ich gemeint" and "C'est pas ça" answer without a yes or no: they have only words of the first four lists. */
  fine?: string;
  /**
   * One of these is a full objection by itself, but it cancels out with a second negation.
   * judgementIn counts the matches of `wrong` and `not` together: "das ist nicht gut" has one and
   * is a no, "das ist nicht falsch" has two and stays undecided. Longer phrases are matched first,
   * so "nicht wirklich" counts once, not as a bare "nicht" too.
   */
  wrong?: string;
  /**
   * Turns a judgement around but makes none: without a phrase of `fine` or `wrong` beside it, the
   * answer is not judged. The Japanese entry does without it, as its negative endings are in
   * `wrong`.
   */
  not?: string;
  /**
   * Fillers that a judgement may contain. It has to consist of listed words from end to end, so
   * "das ist gut" passes, while "das Essen ist gut" is left as ordinary speech.
   */
  around?: string;
  /** These add nothing to a yes, as those of `fine` and `around` don't, and these to an objection. */
  afterYes?: string;
  /**
   * Matched without the other lists, so a word that may follow both answers has to be in both, as
   * "das" is. "Warte, ich bin noch nicht fertig" stays a plain "wait" through its last phrase.
   */
  afterNo: string;
}

/**
 * One entry a language, but a reply is tried against them all, so a new word affects speakers of
 * other languages too. For judgements, the first entry with a clear result wins. Commas separate
 * phrases and can't be part of one.
 */
export const replyWords: ReplyWords[] = [
  {
    afterYes: `that, that's, this, that one, this one, is, it, it's, i, do, mean, meant, want, think, so, you, you're, got, right, correct,
      great, good, nice, fine, okay, better, much, very, exactly, can, send, use, like, what, sounds, looks, anyway`,
    afterNo: `that, this, that one, this one, it, it's, not, isn't, yet, quite, exactly, the message, this message, i'm not done,
      i'm not finished`,
  },
  {
    fine: `eso, así, quería decir, quise decir, me refería, justo, exactamente, correcto, bien, mejor, mucho mejor, perfecto, todo bien,
      has entendido, dije, quiero, me gusta`,
    wrong: 'mal, falso, eso no, no del todo',
    not: 'no',
    around: 'esa, esta, este, mismo, es, era, lo, que, a, muy, suena',
    afterYes: 'envía, manda',
    afterNo: 'eso, todavía, aún, el mensaje, no he terminado',
  },
  {
    fine: `comme ça, voulais dire, exact, exactement, correct, juste, parfait, bon, bien, mieux, beaucoup mieux, compris,
      voilà, j'ai dit, j'aime, n'aime`,
    wrong: 'faux, incorrect, pas ça, pas vraiment, pas tout à fait',
    not: 'pas',
    around: `c'est, n'est, est, ça, ce, celui-ci, celui-là, celle-ci, celle-là, que, je, tu as, très, vraiment, tout à fait, sonne`,
    afterYes: 'envoie, quand même',
    afterNo: "ça, encore, le message, j'ai pas fini, je n'ai pas fini",
  },
  {
    fine: '这个, 这条, 这样, 那样, 意思, 对, 正确, 确定, 可以, 好, 好多, 没错, 说的, 这么, 喜欢',
    wrong: '错了, 听错, 说错',
    not: '不',
    around: '是, 就, 我, 你, 的, 更, 太, 完全, 用, 发, 送, 吧, 了, 啊, 呀, 嗯',
    afterNo: '吧, 了, 一下, 我还没说完',
  },
  {
    fine: `gemeint, meinte, ich meine, meine ich, war es gemeint, war das gemeint, war richtig, richtig, ganz genau, gut, besser,
      viel besser, stimmt, passt, verstanden, alles gut, alles richtig, gesagt, wollte ich sagen, gefällt mir`,
    wrong: 'falsch, war falsch, das ist es nicht, nicht so, so nicht, gar nicht, leider nicht, nicht wirklich',
    not: 'nicht',
    around:
      'das, das hier, die, die hier, den, es, so, ist, ich, habe, hab, du, hast, sehr, ganz, genau, wirklich, leider, klingt',
    afterYes: 'mach, nimm, schick, sende, senden, abschicken, kannst, ab, trotzdem',
    afterNo: 'das, es, ganz, ich bin noch nicht fertig',
  },
  {
    fine: `proprio così, proprio quello, è così, intendevo, volevo dire, giusto, corretto, esatto, esattamente, bene, va bene, meglio,
      va meglio, molto meglio, tutto giusto, hai capito, ho detto, mi piace`,
    wrong: 'sbagliato, errato, male, non proprio, non è proprio, non quello, non è quello',
    not: 'non',
    around: 'è, era, questo, quello, questa, quella, così, che, proprio, suona',
    afterYes: 'invia, manda, pure',
    afterNo: 'ancora, il messaggio, non ho finito',
  },
  {
    fine: 'så är det, menade, menar, sa, gillar, gjorde, hörde, rätt, riktigt, exakt, stämmer, bra, bättre, mycket bättre',
    wrong: 'fel, inte alls, inte det, inte så',
    not: 'inte',
    around: 'det, den, det här, den här, är, var, blir, blev, så, jag, du, helt, låter',
    afterYes: 'skicka, ta',
    afterNo: 'det, den, jag är inte klar',
  },
  {
    fine: `合って, いい, 正しい, 大丈夫, オッケー, 意味, 通り, お願い, それで, これで, こっちで, これを送って, これを送信, そうだ, それです,
      これです, 言いました, 言った, 好き`,
    wrong: '違う, 違い, 間違って, 間違い, だめ, ダメ, じゃない, ではありません',
    around: `はい, うん, それ, これ, こっち, その, の方が, 少し, 全然, そう, いう, 方が, ます, います, る, です, だ, で, が, は, を, 送って, 送信, して,
      ください, します, ちょっと, どうぞ, よ, ね`,
    afterNo: 'よ, ね, まだ終わってない',
  },
];
