const startingFloor = 0.004;
const quietestSpeech = 0.008;
const timesFloor = 3;
const floorRise = 0.05;

/** Tells speech from the noise of the room by its level, and follows that noise as it changes. */
export class SpeechDetector {
  private floor = startingFloor;
  private peak = 0;

  /** Takes the next level (RMS) and says whether it is speech. */
  isSpeech(level: number): boolean {
    this.peak = Math.max(this.peak, level);
    if (level > quietestSpeech && level > this.floor * timesFloor) return true;
    this.floor = level < this.floor ? level : this.floor + (level - this.floor) * floorRise;
    return false;
  }

  /** Whether any sound has arrived at all. */
  get hasLevel(): boolean {
    return this.peak > 0;
  }

  get peakDb(): number {
    return this.hasLevel ? Math.round(20 * Math.log10(this.peak)) : -100;
  }
}
