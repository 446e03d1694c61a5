import { type ComposerText, type LiveWords, placeInText, splice } from '~/composer/composerText';
import { holdsPhrase } from '~/lib/text';
import type { DictationDeps } from './deps';
import { insertDictated } from './spokenEditing';

/** A range of a text, which the next words replace. */
type TextRange = Omit<LiveWords, 'words'>;

/** The text box as dictation writes into it. It knows what it put there, and so whether the user has changed it. */
export class DictatedText {
  private placed: string | null = null;
  /** The box as the user has left it. No spoken edit goes behind that. */
  private typed = '';
  /** Where the next words go; at the end while the text is another one. */
  private next: TextRange | null = null;
  private selection: TextRange | null = null;
  /** How the box stood before the present message, and with it. */
  private message: { before: string; text: string } | null = null;
  private undoStack: string[] = [];
  private phrases: string[] = [];
  /** The box was blank when the current dictation began. */
  blankAtStart = false;

  constructor(
    private readonly box: ComposerText,
    private readonly caret: DictationDeps['caret'],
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
    return this.phrases.filter((phrase) => holdsPhrase(this.value, phrase));
  }

  /** Notes the selection as the mic key goes down: by the time of its click the box may have lost it. */
  noteSelection(): void {
    this.selection = this.readSelection();
  }

  private readSelection(): TextRange | null {
    const at = this.caret.selection();
    return at && { of: this.value, from: placeInText(this.box, at.start), to: placeInText(this.box, at.end) };
  }

  /** Starts a dictation, either at the noted selection or at the end of the text. */
  begin(atSelection: boolean): void {
    this.next = atSelection ? (this.selection ?? this.readSelection()) : null;
    this.selection = null;
    this.message = null;
    this.blankAtStart = this.isBlank;
  }

  /** Counts what the box holds now as placed. */
  adopt(): void {
    if (!this.isAsPlaced) this.noteTyped();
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
    const isAtCaret = this.next?.of === value;
    const placed = this.fit(words);
    const text = splice(value, placed);
    const end = placed.from + placed.words.replace(/ $/, '').length;
    this.box.live.set(null);
    this.phrases = [...this.spoken, words];
    this.write(text);
    this.message = { before, text };
    this.next = { of: text, from: end, to: end };
    if (isAtCaret) this.caret.moveTo(end, text);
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
  private replace(text: string): void {
    this.next = null;
    this.write(text);
  }

  /** Empties the box and returns what it held. */
  take(): string {
    const { value } = this;
    this.preview('');
    this.placed = null;
    this.box.set('');
    return value;
  }

  /** The spoken edits. Each can be taken back by `undo`. */
  add(words: string): void {
    this.undoStack.push(this.value);
    this.place(words);
  }

  /** Takes out all that was dictated. False when there is nothing. */
  clear(): boolean {
    if (this.value === this.typed) return false;
    this.undoStack.push(this.value);
    this.replace(this.typed);
    return true;
  }

  /** The user has typed, or the words were sent. */
  noteTyped(): void {
    this.typed = this.value;
    this.undoStack = [];
  }

  /** False when there is nothing to take back. */
  undo(): boolean {
    const earlier = this.undoStack.pop();
    if (earlier === undefined) return false;
    this.replace(earlier);
    return true;
  }

  /** Words as they fit into the text: where the live ones stand, at the caret, or at the end. */
  private fit(words: string): LiveWords {
    const { value: of, box, next } = this;
    const place = [box.live.get(), next].find((known) => known?.of === of) ?? { from: of.length, to: of.length };
    return { of, ...insertDictated(of, words, place) };
  }

  private write(text: string): void {
    // First, so that whoever follows the box does not take this for the user's edit.
    this.placed = text;
    this.box.set(text);
  }
}
