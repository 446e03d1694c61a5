import { translate } from '~/i18n/runtime';

const clipCacheMax = 40;
const speechScheme = 'tts:';

/** The text and voice of an address that the server has to speak; null for an address that plays as it is. */
export function spokenClip(address: string): { text: string; voice: string } | null {
  if (!address.startsWith(speechScheme)) return null;
  const query = new URLSearchParams(address.slice(speechScheme.length).replace(/^[^?=]*\?/, ''));
  return { text: query.get('text') ?? '', voice: query.get('voice') ?? '' };
}

type FetchClip = (text: string, voice: string) => Promise<Blob>;

/** Turns clip addresses into playable ones, and keeps the latest so that going back needs no request. */
export class ClipCache {
  private readonly clips = new Map<string, Promise<string>>();
  private readonly fetchClip: FetchClip;

  constructor(fetchClip: FetchClip) {
    this.fetchClip = fetchClip;
  }

  get(address: string): Promise<string> {
    const spoken = spokenClip(address);
    if (!spoken) return Promise.resolve(address);
    const cached = this.clips.get(address);
    if (cached) return cached;

    const clip = this.fetchClip(spoken.text, spoken.voice).then((audio) => {
      // A page in its place is a proxy's.
      if (audio.type.startsWith('text/html')) throw new Error(translate('settings.unclearAnswer'));
      return URL.createObjectURL(audio);
    });
    this.clips.set(address, clip);
    clip.catch(() => this.clips.get(address) === clip && this.clips.delete(address));
    const [oldest] = this.clips.keys();
    if (oldest && this.clips.size > clipCacheMax) this.release(oldest);
    return clip;
  }

  clear(): void {
    for (const address of this.clips.keys()) this.release(address);
  }

  private release(address: string): void {
    this.clips.get(address)?.then(
      (url) => URL.revokeObjectURL(url),
      () => {},
    );
    this.clips.delete(address);
  }
}
