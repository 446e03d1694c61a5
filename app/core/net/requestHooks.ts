import { currentServerBase } from '~/core/servers/serverBase';
import type { RequestOptions } from './request';

/** What a request is about, where its path and body don't say it. */
export type RequestSubject = Pick<RequestOptions, 'session' | 'service'>;

/**
 * What the request layer needs from modules that send requests themselves, injected by `wireCore` to avoid import
 * cycles. By default every request goes to the current server.
 */
export interface RequestHooks {
  choice: {
    /** The server that a request is for: its address, or the phone's marker. */
    serverFor(path: string, body?: unknown, about?: RequestSubject): string;
    /** Whether the current server may answer a read in place of the one that provides the service and is away. */
    standIn(path: string, base: string): boolean;
    /** The number of the page that is open. */
    currentPage(): number;
    /** A read that chose no server was answered by this one. `page` was open when it began. */
    noteShown(path: string, base: string, page: number): void;
  };
  /** Handles requests for chats that the phone serves; null passes the request on to the current server. */
  phone(path: string, init: RequestInit): Promise<Response | null>;
  /** Answers every request for the demo's address. */
  demo(url: string, init: RequestInit): Promise<Response>;
  /** A server has answered with the status 401. */
  unauthorized(base: string): void;
  /** Puts the time of the change into a body, where the server can use it. */
  stamp(method: string, path: string, body: unknown, server: string): unknown;
  log: {
    failed(base: string, path: string, why: string): void;
    succeeded(base: string, path: string): void;
    /** Tracks a user action whose response may be slow. */
    watch(path: string, body: unknown, server: string): { answered(): void; failed(why: string): void } | undefined;
  };
}

export const requestHooks: RequestHooks = {
  choice: { serverFor: currentServerBase, standIn: () => false, currentPage: () => 0, noteShown: () => {} },
  phone: async () => null,
  demo: () => Promise.reject(new TypeError('There is no demo')),
  unauthorized: () => {},
  stamp: (_method, _path, body) => body,
  log: { failed: () => {}, succeeded: () => {}, watch: () => undefined },
};

/** Installs some of the hooks. */
export const setRequestHooks = (parts: Partial<RequestHooks>) => void Object.assign(requestHooks, parts);
