import type { PhoneBridges } from '~/core/phone/companion/bridges';
import type { NavCard } from './location/navigation';
import type { FakeSpeech } from './speech/fakeSpeech';

/** A method of a plugin, played by a test. */
type Stand<Request = void> = (request: Request) => Promise<unknown>;

/** What a test may put on the page to take the place of a native feature and of its fallback in a browser. */
export interface PageHooks {
  __fakeSpeech?: FakeSpeech;
  __fakeSpeechStatus?: Stand;
  __fakeSong?: { songStatus: Stand; songAction: Stand<{ action: string; value?: number }> };
  __fakeMediaSave?: Stand<object>;
  __fakeFileOpen?: Stand<{ url: string; name: string; type?: string }>;
  __fakeScan?: Stand;
  __fakeCameraCapture?: Stand<{ kind: string }>;
  __fakePhoneBridges?: PhoneBridges;
}

export const pageHook = <Name extends keyof PageHooks>(name: Name) => (globalThis as PageHooks)[name];

/** What the page leaves for a test to see, where the phone alone would show it. */
export const pageRecord = globalThis as { __navCard?: NavCard | null; __said?: string[] };
