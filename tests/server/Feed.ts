import type { OutgoingHttpHeaders, ServerResponse } from 'node:http';

const pingMs = 20_000;

/** Something that clients follow by an event stream. */
export class Feed {
  private readonly streams = new Set<ServerResponse>();
  /** Streams stay open, but nothing comes, not even a ping. */
  silent = false;

  /** What a client is told as soon as it follows. */
  protected opening?: () => [event: string, data: unknown];

  follow(response: ServerResponse, headers: OutgoingHttpHeaders): void {
    response.writeHead(200, { ...headers, 'Content-Type': 'text/event-stream', 'Cache-Control': 'no-store' });
    response.flushHeaders();
    const opening = this.opening?.();
    if (opening) this.tell([response], ...opening);
    this.streams.add(response);
    const ping = setInterval(() => this.tell([response], 'ping', {}), pingMs);
    response.on('close', () => {
      clearInterval(ping);
      this.streams.delete(response);
    });
  }

  /** How many streams follow it now. */
  get followers(): number {
    return this.streams.size;
  }

  push(event: string, data: unknown): void {
    this.tell(this.streams, event, data);
  }

  private tell(streams: Iterable<ServerResponse>, event: string, data: unknown): void {
    if (this.silent) return;
    for (const stream of streams) stream.write(`event: ${event}\ndata: ${JSON.stringify(data)}\n\n`);
  }

  endStreams(): void {
    for (const stream of this.streams) stream.end();
    this.streams.clear();
  }
}
