import type { NavCard } from './phoneLocation';
import type { FakeSpeech } from './speech/fakeSpeech';

/** A plugin method faked by a test. */
type FakeMethod<Request = void> = (request: Request) => Promise<unknown>;

/** Globals that a test can set to replace a native feature and its browser fallback. */
export interface PageHooks {
  __fakeSpeech?: FakeSpeech;
  __fakeSpeechStatus?: FakeMethod;
  __fakeSong?: { songStatus: FakeMethod; songAction: FakeMethod<{ action: string; value?: number }> };
  __fakeMediaSave?: FakeMethod<object>;
  __fakeFileOpen?: FakeMethod<{ url: string; name: string; type?: string }>;
  __fakeScan?: FakeMethod;
  __fakeCameraCapture?: FakeMethod<{ kind: string }>;
}

export const pageHook = <Name extends keyof PageHooks>(name: Name) => (globalThis as PageHooks)[name];

/** Records on the page, for tests, what only the phone would otherwise show. */
export const pageRecord = globalThis as { __navCard?: NavCard | null; __said?: string[]; __listenLog?: object[] };
