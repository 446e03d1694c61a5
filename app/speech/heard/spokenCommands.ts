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
 * counts nowhere else: the microphone may hear that. "drop" is a "cancel", but only as an answer: elsewhere, "Forget it" is text.
 */
export type SpokenCommand =
  LoopCommand | 'sendKey' | 'drop' | 'again' | 'wait' | 'yes' | 'agreed' | 'no' | 'send' | 'retry' | 'mine';

/** What the app's texts tell the user to say, in all languages. */
const prompted = (key: keyof (typeof spokenPhrases)['en'], at: number) =>
  Object.values(spokenPhrases)
    .map((phrases) => phrases[key]?.[at])
    .join();

/** The word for "no", in all languages. */
export const spokenNo = prompted('composer.handsFree.didYouMean', 1);

const sendKey = 'send, enviar, envoyer, 发送, senden, absenden, abschicken, invia, inviare, skicka, 送信';

/** Both "send" and "retry": what was never sent can be meant by it, and what a reply speaks of, too. */
const sendAgain = `
  send again, send it again, resend, resend it,
  nochmal senden, noch mal senden, erneut senden, schick es nochmal, schick es noch mal, schick es noch einmal,
  envíalo de nuevo, envíalo otra vez, mándalo otra vez, renvoie-le, 重新发送, 再发一次, 再发一遍, invialo di nuovo, mandalo di nuovo,
  skicka igen, skicka det igen, もう一度送って, もう一回送って, 再送信`;

/**
 * Whole phrases, a language a line. What people also say to an agent or to each other, such as "hör auf", "c'est tout"
 * or "tschüss", is left out: then it arrives as it was said.
 */
const findCommand = phraseFinder<SpokenCommand>({
  stop: `${prompted('composer.handsFree.endedStop', 0)},
    stop, stop listening, that's all, that is all,
    para, parar, detente, detener, basta, para de escuchar, deja de escuchar,
    arrête, arrêter, arrêtez, arrête d'écouter, arrêtez d'écouter,
    停, 停止, 停止聆听, 停止收听, 别听了, 不要听了,
    stopp, halt, hör auf zuzuhören,
    ferma, fermati, smetti di ascoltare,
    sluta lyssna,
    ストップ, 停止して, 聞くのをやめて`,
  leave: `
    exit, goodbye, bye, end hands-free, hands-free off, stop hands-free, turn off hands-free,
    terminar manos libres, termina manos libres, desactivar manos libres, desactiva manos libres,
    terminer les mains libres, termine les mains libres, désactive les mains libres, désactiver les mains libres,
    arrête les mains libres, arrêter les mains libres,
    结束免提, 关闭免提, 关掉免提, 停止免提, 退出免提,
    Freisprechen beenden, beende das Freisprechen, Freisprechen aus, Freisprechen ausschalten,
    termina mani libere, disattiva mani libere, disattiva le mani libere,
    avsluta handsfree, stäng av handsfree, handsfree av,
    ハンズフリー終了, ハンズフリーを終了, ハンズフリーを終了して, ハンズフリーオフ, ハンズフリーをオフ, ハンズフリーをやめて`,
  cancel: `
    cancel, never mind, scratch that,
    cancelar, cancela, annuler, annule, annulez, 取消, abbrechen, abbruch, annulla, annullare, avbryt,
    キャンセル, 取り消し`,
  sendKey,
  drop: `
    forget, start over, cancel the message,
    olvídalo, déjalo, olvida, cancélalo,
    laisse tomber, oublie, laisse, finalement non,
    算了, 不发了, 不用发了, 取消发送, 重来,
    vergiss, brich ab, brich das ab,
    lascia perdere, lascia stare, annullalo, anzi no,
    glöm, strunta i det, strunt samma, skit i det, nej förresten,
    やっぱりいい, なんでもない, なんでもないです, やっぱりいいです`,
  again: 'start again',
  wait: `
    wait, wait a moment, wait a second, hold on, don't send, don't send it, don't send that, do not send it,
    don't, please don't, don't do that, not yet, not now, correct it, correct that, wait a minute, hang on, hold it, a moment,
    a second, one moment, one second, a minute, a sec, give me a second, give me a minute, do not send,
    espera, espérate, espera un momento, no lo envíes, no lo mandes, todavía no, mejor no, un segundo, un momento,
    espera un poco, aún no, ahora no, no enviar, no envíes, no mandes, no la envíes, no la mandes,
    attends, attendez, attends un peu, attendez un peu, ne l'envoie pas, ne l'envoyez pas, n'envoie pas, n'envoyez pas,
    pas encore, pas maintenant, un instant, une seconde, un moment, ne pas envoyer, envoie pas, l'envoie pas, tant pis,
    等等, 等一下, 等一等, 别发, 别发了, 别发出去, 先别发, 别发送, 不要发送, 不要发, 等会儿, 稍等, 停一下, 停下, 没事了,
    warte, warte mal, moment, moment mal, nicht senden, nicht abschicken, schick es nicht ab,
    bloß nicht, bitte nicht, lass das, lass es, noch nicht, noch nicht senden, doch nicht, einen Moment, einen Augenblick,
    warte kurz, warte noch, warte mal kurz, nicht jetzt, schon gut, lass mal, ach egal, nicht schicken, noch nicht abschicken,
    schick es nicht, schick das nicht, schick das nicht ab, schick es noch nicht, schick das noch nicht, schick es noch nicht ab,
    schick das noch nicht ab,
    aspetta, aspetta un momento, non inviare, non inviarlo, non mandarlo, non inviarla, non mandarla, un secondo, non ancora,
    aspetta un po’, un attimo, un momento, fermo, non adesso, non mandare, meglio di no, cancella,
    vänta, vänta lite, skicka inte, skicka det inte, inte än, vänta nu, ett ögonblick, en sekund, inte nu, stanna, låt bli,
    待って, ちょっと待って, 送らないで, 送信しないで, まだ, まだです, キャンセルして, 取り消して, やめて, やめる, やめます, もういい, もういいです`,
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
    all good, that works, this one, that one, that's the one, that's better, that's much better, much better, that's good,
    I like it, I like that, that's perfect, that's great, do it,
    perfecto, está bien, así es, este, ese, esa, bien, muy bien, suena bien, genial, estupendo, excelente, efectivamente,
    adelante, esta, eso he dicho, enviar pulido,
    tout à fait, celui-ci, celui-là, absolument, parfait, exact, c'est exact, c'est bon, très bien, ça marche, super, génial,
    vas-y, c'est ce que j'ai dit, envoyer au propre,
    sicher, diesen, diese, dieser, den da, auf jeden Fall, passt, perfekt, gut, sehr gut, in Ordnung, so ist es, das ist richtig,
    toll, prima, alles klar, alles gut, klingt gut, jep, das habe ich gesagt, das hab ich gesagt, geglättet senden,
    perfetto, questo, quello, corretto, è giusto, d'accordo, bene, benissimo, ottimo, certamente, già, vai,
    è quello che ho detto, invia ripulito,
    absolut, den här, den där, självklart, stämmer, exakt, det är rätt, bra, jättebra, det låter bra, toppen, jepp, jajamän,
    jo, mm, just det, gör det, kör, skicka putsat,
    当然, 这个, 没问题, 正确, 很好, 太好了, 整理版, 发送整理版,
    これ, これで, もちろん, もちろんです, その通り, その通りです, いいね, いいですね, 完璧です, 間違いないです, 整えた文を送信`,
  no: `${spokenNo},
    nope, nah, wrong, not quite, incorrect, that's wrong, that is wrong, no that's wrong, no that is wrong,
    that's not it, that is not it, no i did not, no i didn't, not really, of course not, absolutely not, that's not right,
    that's not what I meant, not at all, not exactly, I don't like it, I don't like that,
    no es eso, no eso no, para nada, claro que no, incorrecto, qué va,
    pas du tout, non pas du tout, ce n'est pas ça, bien sûr que non, nan,
    不, 不是, 不是的, 不對, 不行, 不用, 不用了, 不要, 错了, 錯了, 错,
    falsch, nein falsch, das ist falsch, das stimmt nicht, nein das stimmt nicht, natürlich nicht, auf keinen Fall, nee,
    nicht ganz, stimmt nicht, passt nicht, nö, ne,
    certo che no, sbagliato, no sbagliato, non è così, per niente,
    fel, nej fel, det stämmer inte, nej det stämmer inte, nej då, nä,
    いや, いえ, ううん, ちがう, 違う, 違います, いいえ違います, ちがいます, いいえ結構です, いいえ大丈夫です`,
  send: `
    ${sendKey}, send it, send that, send now, send it now, send it off, just send it, send the message, yes send it,
    envía, envíalo, envíalo ya, envíalo ahora, mándalo, mándalo ya, sí envíalo, manda, envíala, mándala,
    envoie, envoyez, envoie-le, envoyez-le, envoie maintenant, envoie-le maintenant, oui envoie, oui envoyez,
    发, 发吧, 发送吧, 发出去, 可以发了, 现在发送,
    jetzt senden, jetzt abschicken, schick ab, schick es ab, schick's ab, schicke es ab,
    schick es jetzt ab, schick es bitte ab, sende es, ja senden, schick,
    invia, invialo, invialo ora, invialo adesso, manda, mandalo, mandalo ora, sì invia, mandala,
    skicka nu, skicka det, skicka det nu, skicka iväg, skicka iväg det, ja skicka,
    送信して, 送って, 今すぐ送信して, はい送信して, ${sendAgain}`,
  retry: `
    retry, try again, try it again, once more, ${sendAgain},
    wiederholen, nochmal, noch mal, noch einmal, versuch es nochmal, versuch es noch mal, versuch es noch einmal,
    reintentar, inténtalo de nuevo, inténtalo otra vez, réessaie, réessayer, essaie encore, essaie encore une fois, 重试, 再试一次,
    riprova, prova di nuovo, försök igen, prova igen, もう一度, もう一回`,
  mine: `${prompted('composer.tidy.sendThis', 1)},
    send my own, my version, what I said, send what I said, send it as it is, send it as is, send as is, as is, mine, my own,
    the original, send the original, original, leave it, leave it as it is, keep mine, send my version, send mine as is,
    la mía, el mío, el original, mi versión, tal cual, déjalo tal cual, déjalo así,
    le mien, l'original, l'originale, la mienne, ma version, tel quel, laisse tel quel, laisse comme ça, laisse la mienne,
    laisse l'original,
    发原文, 发送原文, 用原文, 我的, 发我的, 用我的, 原来的, 发原来的,
    meine, original senden, das Original senden, nimm das Original, lass das Original, meins, meine Version, meinen Text,
    lass es so,
    il mio, invia il mio, la mia, la mia versione, originale, così com'è, lascialo così,
    min egen, skicka mitt eget, originalet, mitt, min, min version, skicka det jag sa, som det är, låt det vara,
    そのままで, そのまま送って, 原文のまま, 元の文を送信, そのまま送信, そのまま送信して, 元の文, 元の文で, 元のまま, 元のままで, 原文で`,
});

/** The command that a whole phrase is, of those that make sense now; null for ordinary speech. */
export const spokenCommand = <Command extends SpokenCommand>(heard: string, ...among: Command[]): Command | null =>
  findCommand(heard, among);

export const isLoopCommand = (heard: string): boolean => spokenCommand(heard, ...loopCommands) !== null;
