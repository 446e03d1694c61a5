/** The players that no press has loaded yet. */
const waiting = new Set<HTMLAudioElement>();
const presses = ['click', 'keydown', 'touchend'];

/** Loads a player without changing its place. */
function load(audio: HTMLAudioElement): void {
  const { currentTime } = audio;
  audio.load();
  if (currentTime) audio.currentTime = currentTime;
}

function loadWaiting(): void {
  // A finger that has scrolled allows nothing, and Escape doesn't either.
  if (navigator.userActivation?.isActive === false) return;
  // One that has played needs no press. Loaded again, it would begin its next sound at the place where it is now.
  for (const audio of waiting) if (audio.paused && !audio.played.length) load(audio);
  waiting.clear();
  for (const type of presses) removeEventListener(type, loadWaiting, true);
}

/**
 * Makes a player that can begin to sound by itself, such as for a reply. In Safari, each one can only once a press has loaded
 * or played it. So make it early: the press that it is made in does, or else the next one anywhere on the page.
 */
export function newAudio(): HTMLAudioElement {
  const audio = new Audio();
  audio.load();
  if (!waiting.size) for (const type of presses) addEventListener(type, loadWaiting, true);
  waiting.add(audio);
  return audio;
}
