const twoDigits = (part: number) => String(part).padStart(2, '0');

/** Seconds as m:ss, also past an hour: "1:05", "62:05". Empty for a missing or non-finite value. */
export function formatClock(seconds: number | null | undefined): string {
  if (typeof seconds !== 'number' || !Number.isFinite(seconds)) return '';
  const whole = Math.max(0, Math.round(seconds));
  return `${Math.floor(whole / 60)}:${twoDigits(whole % 60)}`;
}

/** Milliseconds as m:ss, or h:mm:ss from an hour on: "1:05", "1:02:05". Empty for a missing or non-finite value. */
export function formatPlayTime(ms: number | null | undefined): string {
  if (typeof ms !== 'number' || !Number.isFinite(ms)) return '';
  const whole = Math.round(ms / 1_000);
  if (whole < 3_600) return formatClock(whole);
  return `${Math.floor(whole / 3_600)}:${formatClock(whole % 3_600).padStart(5, '0')}`;
}
