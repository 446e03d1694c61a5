import { toSpeakableText } from '~/core/thread/spoken/speakable';

const charsPerSecond = 16;
const shortestSentenceS = 0.8;

/** How long it takes to say a sentence at normal speed. */
export const sentenceSeconds = (sentence: string) => Math.max(shortestSentenceS, sentence.length / charsPerSecond);

/** What a voice says of a text: links by their words, and no code or tables. */
const spokenWords = (markdown: string) =>
  toSpeakableText(markdown)
    .replace(/\uE010[^\uE012]*\uE012/g, '\n')
    .replace(/\uE003[^\uE002]*|\uE004[^\uE006]*/g, '')
    .replace(/[\uE001-\uE006]/g, '');

/** A text cut into sentences, with their timing. */
export interface Script {
  sentences: string[];
  /** The second at which each sentence begins. */
  offsets: number[];
  /** The index of each paragraph's first sentence. */
  paragraphs: number[];
  dur: number;
}

export function scriptOf(markdown: string): Script {
  const script: Script = { sentences: [], offsets: [], paragraphs: [], dur: 0 };
  for (const paragraph of spokenWords(markdown).split(/\n\s*\n/)) {
    const sentences = paragraph.split(/(?<=\D[.!?]|\d\d[.!?]) +|\n/).filter((sentence) => sentence.trim());
    if (sentences.length) script.paragraphs.push(script.sentences.length);
    for (const sentence of sentences) {
      script.sentences.push(sentence.trim());
      script.offsets.push(script.dur);
      script.dur += sentenceSeconds(sentence.trim());
    }
  }
  return script;
}
