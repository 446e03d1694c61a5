/**
 * What the request layer asks of modules that themselves send requests. They fill these places when the core is put
 * together; until then every request simply goes to the current server.
 */
export interface Seams {
  choice: {
    /** The server that a request is for: an address, the phone's marker, or null for the current server. */
    serverFor(path: string, body?: unknown): string | null;
    rememberThread(session: string, base: string): void;
    /** Whether a path goes to this server because it provides that service. */
    serves(path: string, base: string): boolean;
    markOffline(base: string): void;
  };
  /** Answers for the chats that the phone serves; null leaves the request to the current server. */
  phone(path: string, init: RequestInit): Promise<Response | null>;
  /** Puts the time of the change into a body, where the server can use it. */
  stamp(method: string, path: string, body: unknown, server: string | null): unknown;
  log: {
    failed(base: string, path: string, why: string): void;
    succeeded(base: string, path: string): void;
    /** Watches a tap of the user whose answer may be slow. */
    watch(path: string, body: unknown): { answered(): void; failed(why: string): void } | undefined;
  };
}

export const seams: Seams = {
  choice: { serverFor: () => null, rememberThread: () => {}, serves: () => false, markOffline: () => {} },
  phone: async () => null,
  stamp: (_method, _path, body) => body,
  log: { failed: () => {}, succeeded: () => {}, watch: () => undefined },
};

/** Fills some of the places. */
export const fillSeams = (parts: Partial<Seams>) => void Object.assign(seams, parts);
