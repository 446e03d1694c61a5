import { type ComposerText, type LiveWords, placeInText } from '~/composer/composerText';
import { changeBetween, splice } from '~/composer/textChange';
import type { DictationDeps } from './deps';
import { cutOut, insertDictated, joinDictated, lastSpoken, placesOf, type SpokenEdit } from './spokenEditing';

/** A range of a text, which the next words replace. */
type TextRange = Omit<LiveWords, 'words'>;

/** Where a phrase stands that the voice has put into the box, with the blanks around it. */
interface SpokenRange {
  phrase: string;
  from: number;
  to: number;
}

/** Moves ranges to where they are once a text has become another one. What was changed in them no longer belongs to them. */
function moveRanges(ranges: readonly SpokenRange[], before: string, after: string, caret?: number) {
  const { from: start, to: end } = changeBetween(before, after, caret);
  const added = after.length - before.length;
  return ranges.flatMap(({ phrase, from, to }) =>
    [
      { phrase, from, to: Math.min(to, start) },
      { phrase, from: Math.max(from, end) + added, to: to + added },
    ].filter((part) => part.from < part.to),
  );
}

/** The text box as dictation writes into it. It knows what it put there, and so whether the user has changed it. */
export class DictatedText {
  private placed: string | null = null;
  /** The box as it was last seen, and what of it was spoken, in that order. No spoken edit touches anything else. */
  private known = '';
  private ranges: readonly SpokenRange[] = [];
  /** Where the next words go; at the end while the text is another one. */
  private next: TextRange | null = null;
  private selection: TextRange | null = null;
  /** The words that have come behind a caret at the end of the text. It counts as the end until the user moves it. */
  private behindCaret = '';
  /** How the box stood before the present message, and with it. */
  private message: { before: string; text: string } | null = null;
  /** How the box stood before each change by voice, unless the user has typed since, and the words that an edit took out. */
  private undoStack: { before?: { text: string; ranges: readonly SpokenRange[] }; taken: string }[] = [];
  /** The box was blank when the current dictation began. */
  blankAtStart = false;

  constructor(
    private readonly box: ComposerText,
    private readonly caret: DictationDeps['caret'],
    /** Notes phrases that the voice has put into the box, and that are not sent yet. */
    private readonly noteUnsent: (phrases: string[]) => void,
  ) {}

  get value(): string {
    return this.box.get();
  }

  get isBlank(): boolean {
    return !this.value.trim();
  }

  /** The box holds exactly what dictation last put there. */
  get isAsPlaced(): boolean {
    return this.placed === this.value;
  }

  get isEdited(): boolean {
    return this.placed !== null && !this.isAsPlaced;
  }

  /** The phrases that the voice has put into the box, as far as they still stand in it. */
  get spoken(): string[] {
    const isWhole = ({ phrase, from, to }: SpokenRange) => this.value.slice(from, to).trim() === phrase.trim();
    return this.ranges.filter(isWhole).map(({ phrase }) => phrase);
  }

  /** Whether any of its words were typed. */
  get hasTyped(): boolean {
    return [...this.value.matchAll(/[\p{L}\p{N}]/gu)].some(({ index }) => !this.isSpoken(index));
  }

  /** Notes the selection as the mic key goes down: by the time of its click the box may have lost it. */
  noteSelection(): void {
    this.selection = this.readPlace();
  }

  private readSelection(): TextRange | null {
    const at = this.caret.selection();
    return at && { of: this.value, from: placeInText(this.box, at.start), to: placeInText(this.box, at.end) };
  }

  private isAtEnd = ({ of, from, to }: TextRange): boolean => from === to && of.slice(to) === this.behindCaret;

  /** The place that the user has chosen; null for the end. */
  private readPlace(): TextRange | null {
    const at = this.readSelection();
    return at && this.isAtEnd(at) ? null : at;
  }

  /** Starts a dictation, either at the noted selection or at the end of the text. */
  begin(atSelection: boolean): void {
    this.next = atSelection ? (this.selection ?? this.readPlace()) : null;
    this.selection = null;
    this.message = null;
    this.blankAtStart = this.isBlank;
  }

  /** Counts what the box holds now as placed. Phrases of it may have been spoken on an earlier page. */
  adopt(spoken: readonly string[] = []): void {
    this.noteTyped();
    if (!this.ranges.length) {
      let end = 0;
      this.ranges = spoken.flatMap((phrase) => {
        const place = placesOf(this.value, phrase).find(({ from }) => from >= end);
        end = place?.to ?? end;
        return place ? { phrase, ...place } : [];
      });
    }
    this.placed = this.value;
  }

  /** Shows words while they are spoken; an empty text takes them away. */
  preview(partial: string): void {
    this.box.live.set(partial ? this.fit(partial) : null);
  }

  /** Shows the live words again if the text under them was replaced, such as by a send. */
  keepPreview(): void {
    const live = this.box.live.get();
    if (live && live.of !== this.value) this.preview(live.words.trim());
  }

  /** Adds final words, in the place of the live ones. The next words go right after them. */
  place(words: string): void {
    const { value } = this;
    const before = this.message?.text === value ? this.message.before : value;
    const placed = this.fit(words);
    const text = splice(value, placed);
    const caret = this.readSelection();
    // A caret in front of the live words stays there, as while the user types. One behind them moves along.
    const isInFront = (this.caret.selection()?.end ?? 0) <= (this.box.live.get()?.from ?? -1);
    this.behindCaret = caret && isInFront && this.isAtEnd(caret) ? text.slice(caret.to) : '';
    const end = placed.from + placed.words.replace(/ $/, '').length;
    this.box.live.set(null);
    this.write(text, placed.from + placed.words.length);
    this.ranges = [...this.ranges, { phrase: words, from: placed.from, to: placed.from + placed.words.length }];
    this.noteSpoken();
    this.message = { before, text };
    this.next = { of: text, from: end, to: end };
  }

  /** Removes what the voice has put into the box since `begin`, unless the user has changed the box since. */
  takeBack(): void {
    this.preview('');
    if (this.message?.text === this.value) this.replace(this.message.before);
    this.message = null;
  }

  /** Puts other words in the place of the voice's. */
  restate(words: string): void {
    this.takeBack();
    this.place(words);
  }

  /** Makes a text the whole of the box. */
  private replace(text: string, changeEnd?: number): void {
    this.next = null;
    this.write(text, changeEnd);
  }

  /** Empties the box and returns what it held. */
  take(): string {
    const { value } = this;
    this.preview('');
    this.placed = null;
    this.box.set('');
    return value;
  }

  /** Adds words that "undo" can take back. */
  add(words: string): void {
    this.noteChange();
    this.place(words);
  }

  /** The user has typed, or the words were sent. */
  noteTyped(): void {
    if (this.value === this.known) return;
    this.ranges = moveRanges(this.ranges, this.known, this.value, this.readSelection()?.to);
    this.known = this.value;
    this.undoStack = this.isBlank ? [] : this.undoStack.map(({ taken }) => ({ taken }));
  }

  /** Notes what was spoken as it stands now. A later page knows only that. */
  private noteSpoken(): void {
    this.noteUnsent(this.ranges.map(({ from, to }) => this.value.slice(from, to).trim()));
  }

  private noteChange(taken = ''): void {
    this.undoStack.push({ before: { text: this.value, ranges: this.ranges }, taken });
  }

  /** Edits what was spoken. False when there is nothing that the edit could mean. */
  edit(edit: SpokenEdit): boolean {
    const last = edit.kind === 'undo' ? this.undoStack.at(-1) : undefined;
    // A step that can no longer be undone stays: the one before it is not what the user means.
    if (last?.before || last?.taken) this.undoStack.pop();
    if (last?.before) {
      this.replace(last.before.text);
      this.ranges = last.before.ranges;
      this.noteSpoken();
      return true;
    }
    if (last?.taken) {
      this.place(last.taken);
      return true;
    }
    const { value } = this;
    const cuts = this.rangesOf(edit);
    const taken = cuts.map(({ from, to }) => value.slice(from, to).trim()).reduce(joinDictated, '');
    if (!taken) return false;
    this.noteChange(taken);
    this.ranges = this.ranges.filter((range) => !cuts.includes(range));
    this.replace(cuts.reduceRight(cutOut, value), cuts[0]?.from);
    this.noteSpoken();
    return true;
  }

  /** What an edit takes out, in the order of the text. */
  private rangesOf(edit: SpokenEdit): Omit<SpokenRange, 'phrase'>[] {
    const { value, ranges } = this;
    if (edit.kind === 'delete') {
      const last = lastSpoken(value, edit.phrase, this.isSpoken);
      return last ? [last] : [];
    }
    return edit.kind === 'clear' ? ranges.toSorted((one, other) => one.from - other.from) : ranges.slice(-1);
  }

  private isSpoken = (at: number): boolean => this.ranges.some(({ from, to }) => from <= at && at < to);

  /** Words as they fit into the text: where the live ones stand, at the caret, or at the end. */
  private fit(words: string): LiveWords {
    const { value: of, box, next } = this;
    const place = [box.live.get(), next].find((known) => known?.of === of) ?? { from: of.length, to: of.length };
    // A spoken mark takes the place of the one that the recogniser has put at the end of the phrase.
    const { from } = place;
    const isInstead = /^[.,!?]/.test(words) && /[.,]/.test(of.charAt(from - 1)) && this.isSpoken(from - 1);
    return { of, ...insertDictated(of, words, isInstead ? { ...place, from: from - 1 } : place) };
  }

  private write(text: string, changeEnd?: number): void {
    this.ranges = moveRanges(this.ranges, this.value, text, changeEnd);
    // First, so that whoever follows the box does not take this for the user's edit.
    this.placed = this.known = text;
    this.box.set(text);
  }
}
