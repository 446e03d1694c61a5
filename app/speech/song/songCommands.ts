import { phraseFinder } from '~/speech/answers/wholePhrase';

export type SongCommand = 'keep' | 'radio' | 'stop';

/** What steers a song, a language a line. */
const findCommand = phraseFinder<SongCommand | 'goOn'>({
  keep: `
    keep playing, keep it playing, keep the song, keep the song playing, play it all,
    play the whole song, let it play, play on,
    weiterspielen, spiel weiter, lass das Lied laufen, lass den Song laufen, spiel das Lied weiter,
    sigue tocando, sigue sonando, seguir reproduciendo, sigue reproduciendo, dejala sonar, que siga sonando, deja que suene,
    continue de jouer, continue a jouer, continuer la lecture, laisse jouer, continue la musique, laisse la musique,
    laisse la chanson,
    continua a suonare, continua a riprodurre, lasciala suonare, fai continuare, lascia suonare, continua la musica,
    そのまま再生, このまま再生, 再生を続けて, 続けて再生, このまま流して, そのまま流して, 最後まで再生して, 最後まで流して,
    fortsatt spela, spela vidare, lat den spela, låt låten spela, låt den spela klart,
    继续播放, 接着放, 继续放, 继续放歌, 继续播放音乐`,
  radio: `
    start the radio, start radio, start a radio, start a radio station, play the radio,
    radio from this song, start radio from this song,
    radio starten, starte das radio, starte radio, radio an, mach das Radio an, Radio einschalten,
    inicia la radio, iniciar radio, iniciar la radio, pon la radio, empieza la radio, enciende la radio,
    lance la radio, lancer la radio, demarre la radio, demarrer la radio, mets la radio, allume la radio,
    avvia la radio, avvia radio, fai partire la radio, metti la radio, accendi la radio,
    ラジオを開始, ラジオを開始して, ラジオをスタート, ラジオをかけて, ラジオをつけて, ラジオスタート,
    starta radion, starta radio, satt pa radion, slå på radion,
    开始电台, 打开电台, 放电台, 播放电台, 开电台`,
  stop: `
    stop the music, stop music, stop the song, stop this song, music off, turn off the music, turn the music off, stop playing,
    musik stoppen, stopp die musik, stoppe die musik, mach die musik aus, Song stoppen, stopp den Song, mach das Lied aus,
    schalte die Musik aus, musik aus,
    para la musica, detén la musica, parar la musica, apaga la musica, quita la musica, detener la canción, para la canción,
    detener la música,
    arrete la musique, arreter la musique, stop la musique, coupe la musique, éteins la musique, arrêter la chanson,
    arrête la chanson,
    ferma la musica, stop musica, spegni la musica, ferma il brano, ferma la canzone, basta musica, togli la musica,
    音楽を止めて, 音楽を停止, 音楽を停止して, 音楽を消して, 曲を止めて, 音楽停止, 曲を停止, 音楽ストップ, 音楽止めて,
    stoppa musiken, stang av musiken, stoppa låten, stäng av låten, sluta spela,
    停止音乐, 停止播放音乐, 关掉音乐, 停止歌曲, 关闭音乐, 停止播放, 把音乐关掉, 把音乐关了, 关音乐, 别放了`,
  goOn: 'keep going, lass es laufen, lass ihn laufen',
});

/**
 * The command that a whole text is, with or without a please before and after it. "Keep going" also answers a question or
 * goes on with a message, so it keeps the song only if the text can't be for anything else.
 */
export function matchSongCommand(heard: string, onlyForSong = false): SongCommand | null {
  const command = findCommand(heard, ['keep', 'radio', 'stop', 'goOn']);
  if (command !== 'goOn') return command;
  return onlyForSong ? 'keep' : null;
}

/** What each command does to the song that plays. The words of one that is left out are ordinary speech. */
export type SongSteering = Partial<Record<SongCommand, () => unknown>>;

let steering: SongSteering | null = null;

/** Says how to steer the song that plays beside the replies now, or that none does. */
export function setSongSteering(song: SongSteering | null): void {
  steering = song;
}

/** Runs heard words as a command for the playing song. Null when they are ordinary speech, or no song plays. */
export function songVoiceCommand(heard: string, onlyForSong?: boolean): SongCommand | null {
  const command = matchSongCommand(heard, onlyForSong);
  const steer = command && steering?.[command];
  if (!steer) return null;
  void steer();
  return command;
}
