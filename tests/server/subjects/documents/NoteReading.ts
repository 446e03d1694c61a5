/*
 * Models reading a text aloud as a position in milliseconds. The text is split once into
 * paragraphs, whose start times follow from the number of words before them. Moves go through
 * `seek`, which keeps the position between 0 and the duration, and a report derives its state and
 * line from that position. The position changes only when a caller moves it.
 */
import type { Json } from '../../http/answers';
import type { TitledText } from './documents';

const msPerWord = 330;
const heading = /^(#+|\*+) /;
const listItem = /^\s*([-+]|\d+[.)]) /;
/**
 * Blank lines, `#+` keywords and drawer lines such as `:END:` take no time and end the paragraph
 * before them.
 */
const unspoken = /^\s*($|#\+|:[A-Z]+:)/;

interface Paragraph {
  line: number;
  startMs: number;
  /** Set for a heading, which starts a chapter. */
  title?: string;
}

function timeParagraphs(text: string) {
  const paragraphs: Paragraph[] = [];
  let durationMs = 0;
  let continues = false;
  for (const [line, words] of text.split('\n').entries()) {
    const isSpoken = !unspoken.test(words);
    const title = heading.test(words) ? words.replace(heading, '') : undefined;
    // Other spoken lines run on in the paragraph above, so a wrapped paragraph has one entry, at
    // its first line.
    if (isSpoken && (!continues || title || listItem.test(words)))
      paragraphs.push({ line, startMs: durationMs, title });
    // Added after the push, so a paragraph starts where the earlier words end. Markers count as
    // words: "# Tide guide" takes 3 × 330 = 990 ms.
    if (isSpoken) durationMs += words.trim().split(/\s+/).length * msPerWord;
    continues = isSpoken && !title;
  }
  return { paragraphs, durationMs };
}

/** One reading of a document or note. It makes no sound, but moves through the paragraphs at the pace of speech. */
export class NoteReading {
  paused = false;
  private positionMs = 0;
  private readonly paragraphs: Paragraph[];
  private readonly durationMs: number;

  /** `about` names what is read, as the state reports it. */
  constructor(
    private readonly about: Json,
    private readonly source: TitledText,
  ) {
    ({ paragraphs: this.paragraphs, durationMs: this.durationMs } = timeParagraphs(source.text));
  }

  private get ended(): boolean {
    // A text without spoken words lasts 0 ms and so has ended from the start.
    return this.positionMs >= this.durationMs;
  }

  private get index(): number {
    return this.paragraphs.findLastIndex(({ startMs }) => startMs <= this.positionMs);
  }

  seek(ms: number): void {
    this.positionMs = Math.max(0, Math.min(ms, this.durationMs));
  }

  skip(ms: number): void {
    this.seek(this.positionMs + ms);
  }

  goToLine(wanted: number): void {
    this.seek(this.paragraphs.findLast(({ line }) => line <= wanted)?.startMs ?? 0);
  }

  step(by: number): void {
    // Stepping back from the first paragraph returns to its start, and stepping beyond the last
    // goes to the end of the reading.
    this.seek(this.paragraphs[Math.max(0, this.index + by)]?.startMs ?? this.durationMs);
  }

  resume(): void {
    if (this.ended) this.seek(0);
    this.paused = false;
  }

  report(): Json {
    const running = this.paused ? 'paused' : 'playing';
    return {
      ...this.about,
      title: this.source.title,
      state: this.ended ? 'ended' : running,
      pos_ms: Math.round(this.positionMs),
      dur_ms: this.durationMs,
      line: this.ended ? undefined : this.paragraphs[this.index]?.line,
      chapters: this.paragraphs.flatMap(({ title, startMs }) => (title ? [{ title, start: startMs / 1_000 }] : [])),
    };
  }
}
