import { ApiError } from '~/core/net/apiError';
import type { Clock } from '~/lib/time';

const clipTimeoutMs = 6_000;
const clipCacheSize = 12;
/** The server has no clips, or none for this user. */
const noClipsStatuses = [403, 404, 503];

/** The object URL of a clip; null when there is none. */
type Clip = Promise<string | null>;

const isSound = ({ size, type }: Blob) => size > 0 && (!type || /audio|mpeg|octet/.test(type));
const release = (clip: Clip) => void clip.then((url) => url && URL.revokeObjectURL(url));

/** The last few lines in the server's voice. A line is fetched once, however often it is asked for. */
export class LineClips {
  private readonly clips = new Map<string, Clip>();
  private off = false;

  constructor(
    private readonly fetchClip: (text: string, signal: AbortSignal) => Promise<Blob>,
    private readonly clock: Clock,
  ) {}

  async get(text: string): Clip {
    if (this.off) return null;
    const clip = this.clips.get(text) ?? this.load(text);
    // Put last, so that the clip that is about to play is not the next to be released.
    this.clips.delete(text);
    this.clips.set(text, clip);
    const [oldest] = this.clips;
    if (oldest && this.clips.size > clipCacheSize) {
      this.clips.delete(oldest[0]);
      release(oldest[1]);
    }
    return clip;
  }

  clear(): void {
    for (const clip of this.clips.values()) release(clip);
    this.clips.clear();
  }

  private async load(text: string): Clip {
    const request = new AbortController();
    const cancelTimeout = this.clock.after(clipTimeoutMs, () => request.abort());
    try {
      const blob = await this.fetchClip(text, request.signal);
      return isSound(blob) ? URL.createObjectURL(blob) : null;
    } catch (error) {
      if (error instanceof ApiError && noClipsStatuses.includes(error.status)) this.off = true;
      return null;
    } finally {
      cancelTimeout();
    }
  }
}
