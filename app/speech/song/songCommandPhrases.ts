/**
 * Lists the phrases for three song commands in one table keyed by command. Each list mixes the
 * languages, so a match tells which command was meant but not in which language. The Record type
 * ties table and type together: a command added to the type does not compile until it has a list
 * here. A phrase belongs under one command only, or its meaning would depend on the order of the
 * search. Some phrases, such as 'keep going' and 'play on', are also everyday speech, so finding
 * one inside a longer sentence does not show that a song was meant.
 */
export type SongCommand = 'keep' | 'radio' | 'stop';

/** What steers a song, in every language of the app. Accents, capitals, punctuation and spaces do not matter. */
// biome-ignore format: each language begins a line
export const songCommandPhrases: Record<SongCommand, string[]> = {
  keep: [
    'keep playing', 'keep it playing', 'keep going', 'keep the song', 'keep the song playing', 'play it all',
    'play the whole song', 'let it play', 'play on',
    'weiterspielen', 'spiel weiter', 'lass es laufen', 'lass ihn laufen',
    'sigue tocando', 'sigue sonando', 'seguir reproduciendo', 'sigue reproduciendo', 'dejala sonar',
    'continue de jouer', 'continue a jouer', 'continuer la lecture', 'laisse jouer', 'continue la musique',
    'continua a suonare', 'continua a riprodurre', 'lasciala suonare', 'fai continuare',
    'そのまま再生', 'このまま再生', '再生を続けて', '続けて再生', 'このまま流して',
    'fortsatt spela', 'spela vidare', 'lat den spela',
    '继续播放', '接着放', '继续放',
  ],
  radio: [
    'start the radio', 'start radio', 'start a radio', 'start a radio station', 'play the radio',
    'radio from this song', 'start radio from this song',
    'radio starten', 'starte das radio', 'starte radio', 'radio an',
    'inicia la radio', 'iniciar radio', 'iniciar la radio', 'pon la radio', 'empieza la radio',
    'lance la radio', 'lancer la radio', 'demarre la radio', 'demarrer la radio',
    'avvia la radio', 'avvia radio', 'fai partire la radio', 'metti la radio',
    'ラジオを開始', 'ラジオを開始して', 'ラジオをスタート', 'ラジオをかけて',
    'starta radion', 'starta radio', 'satt pa radion',
    '开始电台', '打开电台', '播放电台', '开电台',
  ],
  stop: [
    'stop the music', 'stop music', 'stop the song', 'music off', 'stop playing',
    'musik stoppen', 'stopp die musik', 'stoppe die musik', 'musik aus',
    'para la musica', 'detén la musica', 'parar la musica', 'apaga la musica',
    'arrete la musique', 'arreter la musique', 'stop la musique', 'coupe la musique',
    'ferma la musica', 'stop musica', 'spegni la musica',
    '音楽を止めて', '音楽を停止', '曲を止めて', '音楽停止',
    'stoppa musiken', 'stang av musiken',
    '停止音乐', '停止播放音乐', '关掉音乐', '停止歌曲', '关闭音乐',
  ],
};
