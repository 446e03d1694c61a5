import type { OutgoingHttpHeaders, ServerResponse } from 'node:http';

const pingMs = 20_000;

export type FeedEvent = [name: string, data: unknown];

/** How one server writes an event's data. */
type Write = (data: unknown, event: string) => unknown;

/** A route's answer that subscribes the client to a feed. */
export class Subscription {
  constructor(
    readonly feed: Feed,
    readonly firstEvents: FeedEvent[],
  ) {}
}

/** Sends server-sent events to any number of clients. */
export class Feed {
  private readonly streams = new Map<ServerResponse, Write>();
  /** While true, streams stay open but get nothing, not even a ping. */
  silent = false;

  /** Return this from a route. Only the new client gets `firstEvents`. */
  subscribe(...firstEvents: FeedEvent[]): Subscription {
    return new Subscription(this, firstEvents);
  }

  open(response: ServerResponse, headers: OutgoingHttpHeaders, firstEvents: FeedEvent[], write: Write): void {
    if (response.destroyed) return;
    response.writeHead(200, { ...headers, 'Content-Type': 'text/event-stream', 'Cache-Control': 'no-store' });
    response.flushHeaders();
    const own = new Map([[response, write]]);
    for (const event of firstEvents) this.write(own, ...event);
    this.streams.set(response, write);
    const ping = setInterval(() => this.write(own, 'ping', {}), pingMs);
    response.on('close', () => {
      clearInterval(ping);
      this.streams.delete(response);
    });
  }

  /** The number of open streams. */
  get followers(): number {
    return this.streams.size;
  }

  push(event: string, data: unknown): void {
    this.write(this.streams, event, data);
  }

  private write(streams: Map<ServerResponse, Write>, event: string, data: unknown): void {
    if (this.silent) return;
    for (const [stream, write] of streams) {
      if (!stream.writableEnded) stream.write(`event: ${event}\ndata: ${JSON.stringify(write(data, event))}\n\n`);
    }
  }

  endStreams(): void {
    for (const stream of this.streams.keys()) stream.end();
    this.streams.clear();
  }
}
