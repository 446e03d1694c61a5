import { spokenPhrases } from '~/i18n/spokenPhrases';
import { phraseFinder } from '~/speech/answers/wholePhrase';

/**
 * What hands-free obeys at any time. Both "stop" and "leave" end it, and "cancel" drops the message. A dictation ends only on
 * "stop": "Goodbye" and the other phrases of "leave" may be what the user dictates.
 */
export const loopCommands = ['stop', 'leave', 'cancel'] as const;
export type LoopCommand = (typeof loopCommands)[number];

/**
 * "sendKey" only names the key, and sends any message. The others answer the app, when it asks whether to send something, counts
 * down to that, or has said that it was not sent: "again" drops it to be said anew, "wait" keeps it unsent, "send" is a yes, and
 * "mine" sends the user's own words in place of the tidied ones. "agreed" is a yes with which agents often begin a reply, so it
 * counts nowhere else: the microphone may hear that.
 */
export type SpokenCommand =
  LoopCommand | 'sendKey' | 'again' | 'wait' | 'yes' | 'agreed' | 'no' | 'send' | 'retry' | 'mine';

/** What the app's texts tell the user to say, in all languages. */
const prompted = (key: keyof (typeof spokenPhrases)['en'], at: number) =>
  Object.values(spokenPhrases)
    .map((phrases) => phrases[key]?.[at])
    .join();

const sendKey = 'send, enviar, envoyer, 发送, senden, absenden, abschicken, inviare, skicka, 送信';

/** Both "send" and "retry": what was never sent can be meant by it, and what a reply speaks of, too. */
const sendAgain = `
  send again, send it again, resend, resend it,
  nochmal senden, noch mal senden, erneut senden, schick es nochmal, schick es noch mal, schick es noch einmal,
  envíalo de nuevo, envíalo otra vez, renvoie-le, 重新发送, 再发一次, invialo di nuovo, skicka igen, skicka det igen,
  もう一度送って, 再送信`;

/**
 * Whole phrases, a language a line. What people also say to an agent or to each other, such as "hör auf", "c'est tout"
 * or "tschüss", is left out: then it arrives as it was said.
 */
const findCommand = phraseFinder<SpokenCommand>({
  stop: `${prompted('composer.handsFree.endedStop', 0)},
    stop, stop listening, that's all, that is all,
    para, parar, detente, detener, basta, para de escuchar, deja de escuchar,
    arrête, arrêter, arrêtez, arrête d'écouter, arrêtez d'écouter,
    停, 停止, 停止聆听, 停止收听, 别听了,
    stopp, halt, hör auf zuzuhören,
    ferma, fermati, smetti di ascoltare,
    sluta lyssna,
    ストップ, 停止して, 聞くのをやめて`,
  leave: `
    exit, goodbye, bye, end hands-free, hands-free off, stop hands-free, turn off hands-free,
    terminar manos libres, termina manos libres, desactivar manos libres, desactiva manos libres,
    terminer les mains libres, termine les mains libres, désactive les mains libres, désactiver les mains libres,
    结束免提, 关闭免提, 关掉免提, 停止免提, 退出免提,
    Freisprechen beenden, beende das Freisprechen, Freisprechen aus, Freisprechen ausschalten,
    termina mani libere, disattiva mani libere, disattiva le mani libere,
    avsluta handsfree, stäng av handsfree, handsfree av,
    ハンズフリー終了, ハンズフリーを終了, ハンズフリーを終了して, ハンズフリーオフ, ハンズフリーをオフ`,
  cancel: `
    cancel, never mind, scratch that,
    cancelar, cancela, annuler, annule, annulez, 取消, abbrechen, abbruch, annulla, annullare, avbryt,
    キャンセル, 取り消し`,
  sendKey,
  again: 'start again',
  wait: `
    wait, wait a moment, wait a second, hold on, don't send, don't send it, don't send that, do not send it,
    don't, please don't, don't do that,
    espera, espera un momento, no lo envíes, no lo mandes,
    attends, attendez, attends un peu, attendez un peu, ne l'envoie pas, ne l'envoyez pas, n'envoie pas, n'envoyez pas,
    等等, 等一下, 等一等, 别发, 先别发, 别发送, 不要发送,
    warte, warte mal, moment, moment mal, nicht senden, nicht abschicken, schick es nicht ab,
    bloß nicht, bitte nicht, lass das, lass es,
    aspetta, aspetta un momento, non inviare, non inviarlo, non mandarlo,
    vänta, vänta lite, skicka inte, skicka det inte,
    待って, ちょっと待って, 送らないで, 送信しないで`,
  yes: `${prompted('composer.handsFree.didYouMean', 0)}, ${prompted('composer.tidy.sendThis', 0)},
    yes, yeah, yep, yup, right, correct, exactly, that's right, that is right, that's it, that is it, yes exactly,
    yes correct, yes that's right, yes that is right, sure, yes sure, ok, okay, yes okay, go ahead, yes go ahead,
    affirmative, uh huh, mhm, yes i did, i did,
    sí claro, claro, claro que sí, correcto, exacto, eso es, sí eso es, vale, sí vale, de acuerdo, por supuesto,
    oui exactement, exactement, c'est ça, oui c'est ça, ouais, d'accord, oui d'accord, bien sûr, oui bien sûr, volontiers,
    oui volontiers,
    是, 是的, 是啊, 对的, 對, 對的, 对啊, 没错, 沒錯, 对没错, 是的没错, 好的, 好啊, 好吧, 行, 可以, 可以的, 嗯, 嗯对,
    ja genau, genau, richtig, ja richtig, stimmt, das stimmt, ja stimmt, ja das stimmt, jawohl, ja gern, ja gerne, gern,
    gerne, klar, ja klar, natürlich,
    esatto, sì esatto, giusto, certo, sì certo, va bene, sì va bene, volentieri, sì volentieri,
    ja det stämmer, det stämmer, japp, precis, ja precis, korrekt, ja gärna, gärna, visst, javisst, okej, ja okej,
    うん, そう, そうです, はいそうです, ええ, はい大丈夫です, はい合っています, 合っています, オーケー`,
  agreed: `
    of course, absolutely, definitely, perfect, sounds good, that's correct, it is, that's what i said, that's what i meant,
    great, good, very good, that's fine, cool, nice, excellent, wonderful, alright, all right, looks good,
    all good, that works, this one, that one,
    perfecto, está bien, así es, este, ese, esa, bien, muy bien, suena bien, genial, estupendo, excelente,
    tout à fait, celui-ci, celui-là, absolument, parfait, exact, c'est exact, c'est bon, très bien, ça marche, super, génial,
    sicher, diesen, diese, dieser, den da, auf jeden Fall, passt, perfekt, gut, sehr gut, in Ordnung, so ist es, das ist richtig, toll, prima, alles klar,
    alles gut, klingt gut,
    perfetto, questo, quello, corretto, è giusto, d'accordo, bene, benissimo, ottimo,
    absolut, den här, den där, självklart, stämmer, exakt, det är rätt, bra, jättebra, det låter bra, toppen,
    当然, 这个, これ, これで, 没问题, 正确, 很好, 太好了, もちろん, もちろんです, その通り, その通りです, いいね, いいですね, 完璧です`,
  no: `${prompted('composer.handsFree.didYouMean', 1)},
    nope, nah, wrong, not quite, incorrect, that's wrong, that is wrong, no that's wrong, no that is wrong,
    that's not it, that is not it, no i did not, no i didn't, not really, of course not, absolutely not,
    no es eso, no eso no, para nada, claro que no, incorrecto,
    pas du tout, non pas du tout, ce n'est pas ça, bien sûr que non,
    不, 不是, 不是的, 不對, 不行, 不用, 不用了, 不要, 错了, 錯了,
    falsch, nein falsch, das ist falsch, das stimmt nicht, nein das stimmt nicht, natürlich nicht, auf keinen Fall,
    certo che no, sbagliato, no sbagliato, non è così, fel, nej fel, det stämmer inte, nej det stämmer inte, nej då,
    いや, いえ, ううん, ちがう, 違う, 違います, いいえ違います, ちがいます, いいえ結構です, いいえ大丈夫です`,
  send: `
    ${sendKey}, send it, send that, send now, send it now, send it off, just send it, send the message, yes send it,
    envía, envíalo, envíalo ya, envíalo ahora, mándalo, mándalo ya, sí envíalo,
    envoie, envoyez, envoie-le, envoyez-le, envoie maintenant, envoie-le maintenant, oui envoie, oui envoyez,
    发, 发吧, 发送吧, 发出去, 可以发了, 现在发送,
    jetzt senden, jetzt abschicken, schick ab, schick es ab, schick's ab, schicke es ab,
    schick es jetzt ab, schick es bitte ab, sende es, ja senden,
    invia, invialo, invialo ora, invialo adesso, manda, mandalo, mandalo ora, sì invia,
    skicka nu, skicka det, skicka det nu, skicka iväg, skicka iväg det, ja skicka,
    送信して, 送って, 今すぐ送信して, はい送信して, ${sendAgain}`,
  retry: `
    retry, try again, try it again, once more, ${sendAgain},
    wiederholen, nochmal, noch mal, noch einmal, versuch es nochmal, versuch es noch mal, versuch es noch einmal,
    reintentar, inténtalo de nuevo, réessaie, réessayer, 重试, 再试一次, riprova, försök igen, もう一度`,
  mine: `${prompted('composer.tidy.sendThis', 1)},
    send my own, send it as it is, send it as is, send as is, as is, mine, my own, the original, send the original,
    original, leave it, leave it as it is, keep mine, send my version, send mine as is,
    la mía, el mío, el original, le mien, l'original, l'originale, 发原文, 发送原文, meine, original senden,
    il mio, invia il mio, min egen, skicka mitt eget, originalet,
    そのままで, そのまま送って, 原文のまま, 元の文を送信`,
});

/** The command that a whole phrase is, of those that make sense now; null for ordinary speech. */
export const spokenCommand = <Command extends SpokenCommand>(heard: string, ...among: Command[]): Command | null =>
  findCommand(heard, among);

export const isLoopCommand = (heard: string): boolean => spokenCommand(heard, ...loopCommands) !== null;

/**
 * What may follow a yes or no: "Yes, of course", "Okay, stop", "Yeah, no". After a no, only the user's own words may be sent:
 * "No, cancel", "No, send mine".
 */
const mayFollow: Record<'yes' | 'no', readonly SpokenCommand[]> = {
  yes: ['stop', 'cancel', 'again', 'wait', 'yes', 'agreed', 'send', 'retry', 'mine', 'no'],
  no: ['stop', 'cancel', 'again', 'wait', 'mine'],
};

const joiner = String.raw`(?:and|also|but|y|e|ed|pero|et|aussi|mais|und|auch|aber|ma|och|men)(?!\p{L})`;
const joinerAtStart = new RegExp(String.raw`^${joiner}\s*`, 'iu');

/** A yes or no, and what it goes on with after a mark or before a joining word. */
const answerAndMore = new RegExp(String.raw`^(.+?)(?:[,.!;、，。！；]+\s*|\s+(?=${joiner}))(.*[\p{L}\p{N}].*)$`, 'isu');

/** The command with which the user answers the app, which asks something or counts down. */
export function spokenReply<Command extends SpokenCommand>(heard: string, ...among: Command[]): Command | null {
  const command = spokenCommand(heard, ...among);
  if (command) return command;
  // Not every recogniser writes marks.
  for (const pattern of [answerAndMore, /^(\S+)\s+(.+)$/su]) {
    const [, first = '', rest = ''] = pattern.exec(heard.trim()) ?? [];
    const answer = spokenCommand(first, 'yes', 'agreed', 'no');
    const next = answer && mayFollow[answer === 'no' ? 'no' : 'yes'];
    if (next) return spokenReply(rest.replace(joinerAtStart, ''), ...among.filter((one) => next.includes(one)));
  }
  return null;
}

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
