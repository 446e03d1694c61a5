/**
 * What the request layer needs from modules that send requests themselves, injected by `wireCore` to avoid import
 * cycles. By default every request goes to the current server.
 */
export interface RequestHooks {
  choice: {
    /** The server that a request is for: an address, the phone's marker, or null for the current server. */
    serverFor(path: string, body?: unknown): string | null;
    /** Whether a path goes to this server because it provides that service. */
    serves(path: string, base: string): boolean;
    markOffline(base: string): void;
  };
  /** Handles requests for chats that the phone serves; null passes the request on to the current server. */
  phone(path: string, init: RequestInit): Promise<Response | null>;
  /** Answers every request for the demo's address. */
  demo(url: string, init: RequestInit): Promise<Response>;
  /** A server has answered with the status 401. */
  unauthorized(base: string): void;
  /** Puts the time of the change into a body, where the server can use it. */
  stamp(method: string, path: string, body: unknown, server: string | null): unknown;
  log: {
    failed(base: string, path: string, why: string): void;
    succeeded(base: string, path: string): void;
    /** Tracks a user action whose response may be slow. */
    watch(path: string, body: unknown): { answered(): void; failed(why: string): void } | undefined;
  };
}

export const requestHooks: RequestHooks = {
  choice: { serverFor: () => null, serves: () => false, markOffline: () => {} },
  phone: async () => null,
  demo: () => Promise.reject(new TypeError('There is no demo')),
  unauthorized: () => {},
  stamp: (_method, _path, body) => body,
  log: { failed: () => {}, succeeded: () => {}, watch: () => undefined },
};

/** Installs some of the hooks. */
export const setRequestHooks = (parts: Partial<RequestHooks>) => void Object.assign(requestHooks, parts);
