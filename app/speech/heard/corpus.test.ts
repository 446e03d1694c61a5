/*
 * Feeds spoken phrases in the app's languages to the voice parsers and compares what comes out
 * with what the speaker meant. Two kinds of input stand against each other: sentences that must
 * pass through untouched although they hold command words, and phrases that must be taken as
 * commands. Longer lists sit in text blocks, which `linesOf` and `phrasesOf` cut into phrases, so
 * a case is added by writing a line. The words alone don't decide: the commands on offer and the
 * stage of the message (`blank`, `begun`, `counting`, `unsent`) count too, so the same phrase
 * appears in several tables with different results.
 */
import { expect, test } from 'vitest';
import { type Language, languages } from '~/i18n/languages';
import { spokenPhrases } from '~/i18n/spokenPhrases';
import { matchChip } from '~/speech/answers/matchAnswer';
import { parseVoiceCommand } from '~/speech/dictation/spokenEditing';
import { matchSongCommand, type SongCommand } from '~/speech/song/songCommands';
import { loopCommands, type SpokenCommand, spokenCommand } from './spokenCommands';
import { afterYes, goesOnAfterNo } from './spokenReply';

// What people say, and what it is. A new fault adds a row.

const linesOf = (text: string) =>
  text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);

/** Everyday sentences to agents and people, which hold words that are commands elsewhere. */
const sentences: Record<Language, string> = {
  en: `
    Delete the old log files.
    Delete it.
    Delete that.
    Delete all.
    Delete everything.
    Delete last.
    Clear it.
    Clear everything.
    Undo that.
    Undo that change in the parser and run the tests again.
    Clear the cache before you deploy.
    Write an email to Bob and send it.
    If the tests pass, send it.
    Run the tests, and if they pass, send it.
    If the tests pass, and nobody objects, send it.
    After you check it, and fix it, send it.
    Don't send it.
    Yes, send it to Bob.
    Looks good, send it.
    Let Anna send it.
    I'll check the numbers, then you can send it.
    The trial period ends on Friday.
    We are still in the trial period.
    Please extend the trial period
    Add a new line at the end of the file.
    Remove the last comma.
    Show me the sales for this period
    How long is the retention period
    Change the retry period.
    It was a difficult period.
    The CSV uses comma as separator.
    Insert new line after each row.
    The file has no new line at the end.
    Add a button labelled send it
    Fix it rather than send it.
    Keep going.
    Write the letter, print it, send it.
    Delete the old branch.
    Split the list by comma and sort it.
    Export it as comma separated values.
    The train came to a full stop.
    Stop the server and start it again.
    Cancel my meeting at three, please.
    Never mind the warnings, they are harmless.
    That's all I know about it.
    No, not that one.
    Yes, but only two of them.
    Stop the music when the call comes in.
    Please keep playing the song now.
    Thanks, see you at two.
    Stop the job. Don't let the bot send it.
    Find out which clients send it.
    find out which clients send it
    Make a summary and, um, send it.
    tomorrow send it
    Change comma to tab.
    What does new line mean?
    Comma or semicolon?
    New line managers start on Monday.
    Start again.
    Comma.
    new line
    Delete the last sentence.
    don’t let the bot send it
    let the intern from sales send it
    our partners send it
    extend it by a two week period
    what about the billing period
    use comma instead of semicolon
    comma or period
    tell me about the brand new line of shoes
    remove question mark from the title
    remove question mark
    remove comma after the name
    there is a comma missing in line five
    the question mark key is broken
    the file is comma-separated
    Say "comma" to get a comma.
    The Edo period began in 1603.
    Tell me about the Edo period.
    period pains are awful
    See you at seven period love you
    What were the sales in this period?
    She has her period.
    We should use comma here.
    We use comma for decimals.
    Replace comma with tab.
    It is missing comma after the name.
    Compare this period with the last period.
    Let me know when you send it.
    What happens when users send it?
    Ask Bob to send it.
    Did Bob send it?
    Did you already send it?
    Did you actually send it?
    What time did Bob send it?
    Can you help me send it?
    Please send it.
    Send it to Anna.
    Cancel that.
    Cancel it, please.
    Forget it.
    Not now.
    Thank you!`,
  es: `
    Borra los archivos de registro antiguos.
    Para el servidor y vuelve a arrancarlo.
    Para mí está bien.
    Cancela la reunión de las tres, por favor.
    Envía el informe a Ana y borra el borrador.
    Sí, pero solo dos de ellos.
    No, esa no.
    Eso es todo lo que sé.
    Eso es todo.
    Para la música cuando entre la llamada.
    El periodo de prueba termina el viernes.
    Añade una coma después del nombre.
    Basta con una prueba.
    Muchas gracias.
    Adiós, hasta mañana.`,
  fr: `
    Supprime les anciens fichiers de log.
    Arrête le serveur et relance-le.
    Annule la réunion de trois heures, s’il te plaît.
    Envoie le rapport à Anne et supprime le brouillon.
    Oui, mais seulement deux d’entre eux.
    Non, pas celui-là.
    C’est tout ce que je sais.
    C’est tout.
    Laisse tomber.
    La période d’essai se termine vendredi.
    Ajoute une virgule après le nom.
    Arrête la musique quand on m’appelle.
    Merci beaucoup !
    Au revoir, à demain.
    Un point, c’est tout.
    À la ligne.`,
  zh: `
    删除旧的日志文件。
    停止服务器，然后重新启动。
    取消三点的会议，谢谢。
    把报告发给小王，然后删掉草稿。
    对，但是只要两个。
    不，不是那个。
    不对，应该是三个。
    好的，我明天再看。
    试用期到星期五结束。
    在名字后面加一个逗号。
    有电话的时候停止音乐。
    停一下，我再想想。
    就这些。
    谢谢！
    再见，明天见。`,
  de: `
    Lass es laufen.
    Lösche die alten Logdateien.
    Stopp den Server und starte ihn neu.
    Brich den Import ab, bitte.
    Sag das Treffen um drei ab und schick Anna eine Mail.
    Ja, aber nur zwei davon.
    Nein, nicht die da.
    Das ist alles, was ich weiß.
    Das ist alles.
    Hör auf damit.
    Fertig.
    Die Testphase endet am Freitag. Punkt.
    Setz ein Komma hinter den Namen.
    Stopp die Musik, wenn ein Anruf kommt.
    Vielen Dank!
    Tschüss, bis morgen.
    Drück auf Send it.
    Halt dich bitte kurz.`,
  it: `
    Elimina i vecchi file di log.
    Ferma il server e riavvialo.
    Annulla la riunione delle tre, per favore.
    Manda il rapporto ad Anna e cancella la bozza.
    Il comma 2 dell’articolo 5 non vale qui.
    Vale il secondo comma.
    Sì, ma solo due.
    No, non quello.
    È tutto quello che so.
    È tutto.
    Basta un test.
    Il periodo di prova finisce venerdì.
    Ferma la musica quando arriva una chiamata.
    Grazie mille!
    Arrivederci, a domani.`,
  sv: `
    Ta bort de gamla loggfilerna.
    Stoppa servern och starta om den.
    Det gäller under en period av tre veckor.
    Avtalet gäller en kort period
    Avbryt mötet klockan tre, tack.
    Skicka rapporten till Anna och ta bort utkastet.
    Ja, men bara två av dem.
    Nej, inte den.
    Det var allt jag vet.
    Det var allt.
    Sluta med det där.
    Lägg till ett kommatecken efter namnet.
    Stoppa musiken när det ringer.
    Tack så mycket!
    Hej då, vi ses i morgon.`,
  ja: `
    古いログファイルを削除してください。
    サーバーを停止して、もう一度起動してください。
    三時の会議をキャンセルしてください。
    レポートを田中さんに送って、下書きは消してください。
    はい、でも二つだけです。
    いいえ、それではありません。
    そのまま進めてください。
    試用期間は金曜日に終わります。
    名前の後にコンマを入れてください。
    電話が来たら音楽を止めて。
    やめてください。
    以上です。
    ありがとうございます。
    さようなら、また明日。`,
};

/**
 * The result depends on which commands are passed in. “Start again.” must come through here as
 * plain text, while the table of commands below expects `again` for the same words, because there
 * that command is on offer.
 */
const anyCommand = (heard: string) => spokenCommand(heard, ...loopCommands, 'yes', 'no', 'mine');

/** What arrives of a sentence that is dictated into an empty box. */
function arriving(sentence: string, language: Language): unknown {
  // Spoken commands are asked first, then song commands, and dictation comes last. The song
  // matcher gets no second argument here, so “Keep going.” must stay text, although it may steer a
  // song that plays.
  const other = anyCommand(sentence) ?? matchSongCommand(sentence);
  // Wrapped in an object, a command can't equal the sentence it was taken from, and the failed
  // comparison names the command that took it.
  if (other) return { other };
  // `blank` is the stage of an empty box. It matters: “Okay, send it.” is text here but sends a
  // message that has begun.
  const command = parseVoiceCommand(sentence, language, 'blank');
  // Only plain text that isn't sent is unwrapped to a string. Had the parser cut off “send it” and
  // set `send`, the whole command is returned, so the comparison fails and shows both the
  // shortened text and the flag.
  return command.kind === 'text' && !command.send ? command.text : command;
}

/**
 * Takes out sentence marks, Western and East Asian, but leaves apostrophes, quotes and hyphens, so
 * “Don't send it.” becomes “don't send it”. Nothing is put in a mark's place: “不，不是那个。” becomes
 * “不不是那个”. The trim is for French, where “Merci beaucoup !” would keep the blank before its mark.
 */
const withoutMarks = (said: string) =>
  said
    .toLowerCase()
    .replace(/[.,!?。，、！？]/gu, '')
    .trim();

/** As phones write them, without marks or capitals, these lose words, which can be seen in the box. */
const marksMatter = ['Write the letter, print it, send it.', 'Tell me about the Edo period.'];

// One test runs for each language, with that language also given to the parser. `sentences` is a
// record over `Language`, so a new language doesn't compile until it has its own block.
test.each(languages)('everyday sentences arrive as they were said in %s', (language) => {
  // Each sentence is tried twice, as written and without marks or capitals, except for those in
  // `marksMatter`, which are tried only as written. “Delete it.” gives “Delete it.” and “delete
  // it”.
  const said = linesOf(sentences[language]).flatMap((sentence) =>
    marksMatter.includes(sentence) ? sentence : [sentence, withoutMarks(sentence)],
  );
  // The whole list is compared at once, so a single failure shows each sentence that changed and
  // not just the first.
  expect(said.map((sentence) => arriving(sentence, language))).toEqual(said);
});

// Spoken marks become real ones, and the word after a line break or a sentence's end gets a
// capital, while the first word stays as heard: “buy milk new line buy eggs” gives “buy milk”, a
// line break and “Buy eggs”. Marks that the recogniser has already written must not double: “We
// said eight. Period.” ends in one full stop. “period” may also be a plain word, as in “Is it in
// the Edo period question mark”. `toBe` compares with a string, so a phrase taken as a command or
// sent fails too.
test.each([
  ['fine comma thanks', 'fine, thanks'],
  ['Fine comma thanks.', 'Fine, thanks.'],
  ['Fine, comma, thanks.', 'Fine, thanks.'],
  ['buy milk new line buy eggs', 'buy milk\nBuy eggs'],
  ['Buy milk new line buy eggs.', 'Buy milk\nBuy eggs.'],
  ['Buy milk. New line. Buy eggs.', 'Buy milk.\nBuy eggs.'],
  ['I said no. New line. Thanks.', 'I said no.\nThanks.'],
  ['Dear Bob, new line, thanks. Full stop.', 'Dear Bob\nThanks.'],
  ['hello Bob comma how are you question mark i am fine', 'hello Bob, how are you? I am fine'],
  ['hello comma how are you question mark new line see you full stop', 'hello, how are you?\nSee you.'],
  ['dear Anna comma new paragraph thank you for your letter full stop', 'dear Anna,\n\nThank you for your letter.'],
  ['who are you going with question mark', 'who are you going with?'],
  ['which file should I delete question mark', 'which file should I delete?'],
  ['Are you coming question mark?', 'Are you coming?'],
  ['Are you coming? Question mark.', 'Are you coming?'],
  ['Can we meet at 5 p.m. question mark', 'Can we meet at 5 p.m.?'],
  ['that is great exclamation mark', 'that is great!'],
  ['really question mark exclamation mark', 'really?!'],
  ['come in comma sit down', 'come in, sit down'],
  ['I told her comma but she forgot', 'I told her, but she forgot'],
  ['I like that comma but it is late', 'I like that, but it is late'],
  ["I'll be at the office period", "I'll be at the office."],
  ["I'll be late period please start without me period", "I'll be late. Please start without me."],
  ["hello comma I'll be late period see you", "hello, I'll be late. See you"],
  ['We said eight. Period.', 'We said eight.'],
  ['first point full stop second point full stop', 'first point. Second point.'],
  ['Is it in the Edo period question mark', 'Is it in the Edo period?'],
  ['Please fix this period', 'Please fix this.'],
  ['I gave it to her period', 'I gave it to her.'],
  ['what do you want to change question mark', 'what do you want to change?'],
  ['the attachment is missing comma please send it again', 'the attachment is missing, please send it again'],
  ['I have nothing to add new line best regards', 'I have nothing to add\nBest regards'],
  ["No comma I don't", "No, I don't"],
])('“%s” is written with its marks', (said, written) => expect(arriving(said, 'en')).toBe(written));

/**
 * Phrases are separated by “ | ” or a line break, with the languages mixed, since `spokenCommand`
 * isn't told the language. The record type demands a row for each command. A phrase can stand in
 * one row only, because all the commands are on offer together: “Start over.” is `drop`, but
 * “Start again.” is `again`.
 */
const commands: Record<SpokenCommand, string> = {
  stop: `
    stop | Stop listening. | That’s all! | thats all | that is all | please stop
    para | Para, por favor. | arrête | Arrête, s’il te plaît. | stopp | Stop bitte | basta | 停止 | 请停止。 | ストップ | 停止してください`,
  cancel: `
    cancel | Cancel, please. | never mind | Nevermind. | scratch that
    cancelar | annuler | abbrechen | annulla | avbryt | 取消 | キャンセル | キャンセルお願いします`,
  sendKey: 'Send. | Senden, bitte. | Abschicken | enviar | 发送',
  drop: 'Start over. | Laisse tomber. | 算了',
  again: 'Start again.',
  wait: `
    Wait. | hold on please | Don’t send it! | Warte bitte | nicht senden | no lo envíes | ne l’envoie pas | 等一下
    non inviare | skicka inte | 待ってください`,
  leave: `
    exit | Goodbye. | bye | end hands-free | hands free off
    terminar manos libres | terminer les mains libres | 结束免提 | Freisprechen beenden | termina mani libere
    avsluta handsfree | ハンズフリーを終了`,
  yes: `
    Yeah. | That’s right | Yes, yes! | yes thanks | Yes, please. | sí, por favor | sí gracias | oui merci | oui, s’il vous plaît
    ja bitte | ja danke | sì grazie | sì, per favore | ja tack | はい、お願いします | はい、ありがとうございます | 好的 | 好的，谢谢 | 对对对`,
  agreed: 'Of course. | That’s correct! | c’est exact | Passt, danke. | もちろんです',
  no: `
    that's not it | no no no | no thanks | no gracias | non merci | nein danke | no grazie | nej tack | いいえ、結構です | 不用了，谢谢`,
  send: `
    Yes, send it. | Send it now. | Schick es ab. | envoie-le | mándalo | mandalo | skicka det | 送信して | 送ってください
    Send it again, please. | Nochmal senden. | renvoie-le | envíalo de nuevo | invialo di nuovo | skicka igen | 再发一次 | 再送信`,
  retry: 'Try again. | Nochmal. | Inténtalo otra vez. | Essaie encore. | Prova di nuovo. | もう一度 | もう一回',
  mine: 'send mine as is | L’originale | enviar el mío | das Original, bitte | mitt eget tack | 原文 | そのままでお願いします',
};

/**
 * Written in the same way as `commands`, but matched by `matchSongCommand` alone. Politeness may
 * stand on either side and may repeat, as in “please stop the music please”.
 */
const songCommands: Record<SongCommand, string> = {
  keep: 'Please keep playing! | weiterspielen | sigue sonando, por favor',
  radio: 'Start the radio please please | Radio starten | ラジオを開始',
  stop: `
    please stop the music please | Turn off the music. | S'il te plaît, arrête la musique | para la música | ferma la musica
    音楽を止めてください。 | 停止音乐`,
};

/**
 * The bar needs a blank on both sides to count as a separator. “Send. | Senden, bitte.” becomes
 * “Send.” and “Senden, bitte.”; commas and other marks stay in the phrase, since the matcher has
 * to cope with them.
 */
const phrasesOf = (listed: string) => linesOf(listed.replaceAll(' | ', '\n'));

// Each key of the table becomes a test of its own, named after the command.
test.each(Object.entries(commands))('what means “%s”', (command, listed) => {
  // All the commands compete for the phrase, which is harder than in the app, where callers pass
  // only those that make sense at the time. The cast is needed because `Object.keys` is typed as
  // plain strings.
  const meant = (phrase: string) => spokenCommand(phrase, ...(Object.keys(commands) as SpokenCommand[]));
  // Collects the phrases that mean something else or nothing. Comparing them with an empty list
  // makes a failure print exactly the phrases to look at.
  expect(phrasesOf(listed).filter((phrase) => meant(phrase) !== command)).toEqual([]);
});

// These phrases must work without the second argument of `matchSongCommand`, so they name the song
// clearly enough to be understood at any time.
test.each(Object.entries(songCommands))('what means “%s” to a song', (command, listed) => {
  expect(phrasesOf(listed).filter((phrase) => matchSongCommand(phrase) !== command)).toEqual([]);
});

// Here the closing “send it” is the user's order, whatever stands before it: a question, a
// condition that is already complete, or another request. Compare “If the tests pass, send it.”
// among the everyday sentences, where the sending is part of the message and must stay.
test.each([
  "let's have lunch at noon, send it.",
  'the cake is in the oven, send it.',
  'did you feed the cat? send it.',
  'ask Peter if he can help, send it.',
  'let me know when you are done, send it.',
  "I'm on my way now, send it.",
  "I can't come tonight, but if you want we can meet tomorrow, send it.",
  'Please book it, send it.',
  'Find the bug, and fix it, send it.',
  "I'm out at three, and after that I'm free, send it.",
  'When are you home, send it.',
  'What did the doctor say, send it.',
  'Buy milk, send it now.',
])('“%s” is sent without its last words, also without marks', (said) => {
  // Works out the expected message by cutting from the first “ send it” to the end, together with
  // a comma before it. “Buy milk, send it now.” leaves “Buy milk”, while the question mark in “did
  // you feed the cat? send it.” stays.
  const message = (whole: string) => whole.replace(/,? send it.*/, '');
  // No stage is passed, so the parser's own default applies. The form without marks is the harder
  // one, as no comma shows where the message ends.
  const commands = [said, withoutMarks(said)].map((heard) => parseVoiceCommand(heard, 'en'));
  // The expected text for the second form is cut from the unmarked phrase, since the parser must
  // not add marks or capitals of its own.
  expect(commands).toEqual([text(message(said), true), text(message(withoutMarks(said)), true)]);
});

// The same words change their meaning with the stage. “Okay, send it.” sends once there is a
// message, but is text in an empty box. “Yes, send it.” stays text in a message that has begun,
// yet sends one that was left unsent. `as const` keeps the stages as literal types, which the
// parser's parameter needs.
test.each([
  ['Okay, send it.', 'begun', 'send'],
  ['Alright, send it now.', 'begun', 'send'],
  ['Okay, send it.', 'counting', 'send'],
  ['Okay, send it.', 'blank', 'text'],
  ['Yes, send it.', 'begun', 'text'],
  ['Yes, send it.', 'unsent', 'send'],
] as const)('“%s” to a message that is %s: %s', (heard, stage, kind) => {
  expect(parseVoiceCommand(heard, 'en', stage).kind).toBe(kind);
});

/**
 * Builds the result expected for dictated words. It must stand above the next table, which calls
 * it while the module loads; the test further up uses it only inside its callback, which runs
 * later.
 */
const text = (words: string, send = false) => ({ kind: 'text', text: words, send });

test.each([
  ['Send it.', { kind: 'send', bare: false, said: 'Send it.' }],
  ['取消', { kind: 'cancel' }],
  ['Undo.', { kind: 'undo', bare: true, said: 'Undo.' }],
  ['Never mind.', { kind: 'undo', bare: true, said: 'Never mind.' }],
  ['Clear.', { kind: 'clear', bare: true, said: 'Clear.' }],
  ['Yes, send it.', text('Yes, send it.')],
  ['Check it, but before you leave, send it.', text('Check it, but before you leave, send it.')],
  ['Run the tests, and after they pass, send it.', text('Run the tests, and after they pass, send it.')],
  ['Fix it, and after testing it again, send it.', text('Fix it, and after testing it again, send it.')],
  ['The letter is done, so print it, send it.', text('The letter is done, so print it, send it.')],
  ['Buy milk, send it', text('Buy milk', true)],
  ['Buy milk send it', text('Buy milk', true)],
  ['When I was there, it rained. Call Bob. Send it.', text('When I was there, it rained. Call Bob.', true)],
  ["I'll be late. Okay, send it.", text("I'll be late.", true)],
  [
    "If you can come that's great, but no worries, send it.",
    text("If you can come that's great, but no worries", true),
  ],
  [
    "After work I'm out, but I'll be home by eight, send it.",
    text("After work I'm out, but I'll be home by eight", true),
  ],
])('“%s” edits a dictation', (heard, command) => expect(parseVoiceCommand(heard, 'en')).toEqual(command));

// Takes the phrases from the app's own hints, so a changed translation that the matchers don't
// understand fails here. The order within each list counts, as results are compared by position.
test.each(languages)('what the app tells the user to say is understood in %s', (language) => {
  const phrases = spokenPhrases[language];
  // Gives the place of the quick reply that was named, so 0 is “Sounds good” and 1 is “Not now”.
  // The names are English in each language; the phrases have to choose them all the same.
  const chipOf = (heard: string) => matchChip(heard, ['Sounds good', 'Not now'], language);
  // If a language lacks the key, the optional call yields undefined, which doesn't equal the list,
  // so a missing hint fails as well.
  expect(phrases['composer.handsFree.didYouMean']?.map(anyCommand)).toEqual(['yes', 'no']);
  const [send, mine] = phrases['composer.tidy.sendThis'] ?? [];
  // Only `mine` and `yes` are on offer, as in a choice between two versions: the first phrase
  // accepts the one shown, the second keeps the user's own.
  expect([spokenCommand(`${send}`, 'mine', 'yes'), spokenCommand(`${mine}`, 'mine', 'yes')]).toEqual(['yes', 'mine']);
  expect(phrases['composer.handsFree.endedStop']?.map(anyCommand)).toEqual(['stop']);
  expect(phrases['composer.handsFree.chipsByVoice']?.map(chipOf)).toEqual([0, 1]);
  expect(phrases['composer.chipsTip']?.map(chipOf)).toEqual([1]);
  // The arrow function is needed: passed directly, `matchSongCommand` would get the index from
  // `map` as its second argument.
  expect(phrases['song.hint']?.map((phrase) => matchSongCommand(phrase))).toEqual(['keep', 'radio', 'stop']);
});

// What follows a yes is returned without the yes and its mark, also when no mark was heard: “Ja um
// acht” gives “um acht”. Undefined stands for three cases: nothing follows, there was no yes, or
// the words only open like one and then refuse, as in “Claro que no”.
test.each([
  ['Yes, and the charts too.', 'and the charts too.'],
  ['はい、それと図表も。', 'それと図表も。'],
  ['Ja aber für sechs.', 'aber für sechs.'],
  ['对，要六个人的。', '要六个人的。'],
  ['Yes at eight', 'at eight'],
  ['Ja um acht', 'um acht'],
  ['はい八時です', '八時です'],
  ['Absolutely not.', undefined],
  ['Claro que no', undefined],
  ['Yes.', undefined],
  ['The tables and the charts.', undefined],
])('“%s” goes on after a yes with “%s”', (heard, more) => expect(afterYes(heard)).toBe(more));

// A phrase counts as a correction when its no stands by itself and new content follows, with or
// without a comma.
test('a no that goes on corrects the message', () => {
  const corrections = phrasesOf(`
    No, for six. | no for six | Nope. Six. | That’s wrong, it’s for six. | No, para las seis. | Non, pour six heures. | 不，六点。
    不对六点 | Nein, für sechs. | nein für sechs | No, per le sei. | Nej, till sex. | いいえ、六時です。 | いいえ六時です`);
  // Near misses: a bare no, content without a no, and sentences in which the no belongs to the
  // next words, as in “No meetings on Monday.” or the Spanish “No olvides la leche.”
  const others = phrasesOf(`
    No. | For six. | Nobody comes on Monday. | No meetings on Monday. | No olvides la leche. | Nicht für neun.
    Non è per le nove. | 不要取消会议。 | Yes, and no onions.`);
  // Filtering keeps the order, so the result equals `corrections` only if each of them is found
  // and none of the others slips in. `filter` also passes an index, which a second parameter of
  // `goesOnAfterNo` would receive.
  expect([...corrections, ...others].filter(goesOnAfterNo)).toEqual(corrections);
});

// While a message counts down, a refusal holds it back, so even a bare “No.” means `wait`, and
// “Yes, but don’t send it.” follows its second half. Words that go on to something else, such as
// “Wait for Bob.”, are text.
test.each([
  ['No, cancel.', 'cancel'],
  ['Okay, stop.', 'stop'],
  ['No, no, don’t send it!', 'wait'],
  ['No.', 'wait'],
  ['Nein, bloß nicht!', 'wait'],
  ['Send it.', 'send'],
  ['Yes, but don’t send it.', 'wait'],
  ['Yes, send it.', 'text'],
  ['Start again.', 'undo'],
  ['不，取消', 'cancel'],
  ['No, not on Monday.', 'text'],
  ['Delete everything.', 'text'],
  ['Wait for Bob.', 'text'],
])('“%s” tells a message that counts down: %s', (heard, kind) => {
  // The language given is English for the German and Chinese rows too, so these commands must be
  // known whatever language is set.
  expect(parseVoiceCommand(heard, 'en', 'counting').kind).toBe(kind);
});

test('“Not sent.” is answered in many ways', () => {
  // “Yes, send it.” is text to a message that counts down, but here it answers the app's report
  // that nothing was sent.
  const answers = ['Yes, send it.', 'Ja, schick es ab.', 'Sounds good, send it now.', 'Yes, go ahead and send it.'];
  // The expected list is built from the answers, so a new answer needs no second entry.
  expect(answers.map((heard) => parseVoiceCommand(heard, 'en', 'unsent').kind)).toEqual(answers.map(() => 'send'));
});
