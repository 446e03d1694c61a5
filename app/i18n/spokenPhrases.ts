import type { Language } from './languages';
import type { TextKey } from './runtime';

/**
 * The phrases that the app's texts tell the user to say, by text key. Speech matchers add these to their own, so that
 * every suggested phrase is understood.
 */
export const spokenPhrases: Record<Language, Partial<Record<TextKey, string[]>>> = {
  en: {
    'composer.chipsTip': ['reply 2'],
    'composer.handsFree.chipsByVoice': ['the first one', 'the second one'],
    'composer.handsFree.didYouMean': ['yes', 'no'],
    'composer.handsFree.endedStop': ['stop'],
    'composer.tidy.sendThis': ['yes', 'send mine'],
    'song.hint': ['keep playing', 'start the radio', 'stop the music'],
  },
  es: {
    'composer.chipsTip': ['R2'],
    'composer.handsFree.chipsByVoice': ['la primera', 'la segunda'],
    'composer.handsFree.didYouMean': ['sí', 'no'],
    'composer.handsFree.endedStop': ['para'],
    'composer.tidy.sendThis': ['sí', 'enviar el mío'],
    'song.hint': ['sigue sonando', 'inicia la radio', 'para la música'],
  },
  fr: {
    'composer.chipsTip': ['R2'],
    'composer.handsFree.chipsByVoice': ['la première', 'la deuxième'],
    'composer.handsFree.didYouMean': ['oui', 'non'],
    'composer.handsFree.endedStop': ['stop'],
    'composer.tidy.sendThis': ['oui', 'envoyer le mien'],
    'song.hint': ['continue de jouer', 'lance la radio', 'arrête la musique'],
  },
  zh: {
    'composer.chipsTip': ['第二个'],
    'composer.handsFree.chipsByVoice': ['第一个', '第二个'],
    'composer.handsFree.didYouMean': ['对', '不对'],
    'composer.handsFree.endedStop': ['停止'],
    'composer.tidy.sendThis': ['好', '原文'],
    'song.hint': ['继续播放', '打开电台', '停止音乐'],
  },
  de: {
    'composer.chipsTip': ['Nummer 2'],
    'composer.handsFree.chipsByVoice': ['die erste', 'die zweite'],
    'composer.handsFree.didYouMean': ['Ja', 'Nein'],
    'composer.handsFree.endedStop': ['stop'],
    'composer.tidy.sendThis': ['ja', 'das Original'],
    'song.hint': ['weiterspielen', 'Radio starten', 'Musik stoppen'],
  },
  it: {
    'composer.chipsTip': ['numero 2'],
    'composer.handsFree.chipsByVoice': ['la prima', 'la seconda'],
    'composer.handsFree.didYouMean': ['sì', 'no'],
    'composer.handsFree.endedStop': ['stop'],
    'composer.tidy.sendThis': ['sì', 'no'],
    'song.hint': ['continua a suonare', 'avvia la radio', 'ferma la musica'],
  },
  sv: {
    'composer.chipsTip': ['nummer 2'],
    'composer.handsFree.chipsByVoice': ['den första', 'den andra'],
    'composer.handsFree.didYouMean': ['ja', 'nej'],
    'composer.handsFree.endedStop': ['stop'],
    'composer.tidy.sendThis': ['ja', 'mitt eget'],
    'song.hint': ['fortsätt spela', 'starta radion', 'stoppa musiken'],
  },
  ja: {
    'composer.chipsTip': ['2番目'],
    'composer.handsFree.chipsByVoice': ['1番目', '2番目'],
    'composer.handsFree.didYouMean': ['はい', 'いいえ'],
    'composer.handsFree.endedStop': ['停止'],
    'composer.tidy.sendThis': ['はい', 'そのまま'],
    'song.hint': ['そのまま再生', 'ラジオを開始', '音楽を止めて'],
  },
};
