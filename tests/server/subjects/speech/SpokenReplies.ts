import { nowSeconds } from '~/lib/time';
import type { Json } from '../../http/answers';
import type { SampleMessage, SampleThread } from '../../SampleThread';
import type { StandIn } from '../../StandIn';
import { pushUnheard } from '../lists/sessions';
import { type Script, scriptOf } from './sentences';

/** Something that the server can read aloud. A plain text has no thread. */
export interface SpokenReply extends Script {
  id: number;
  at: number;
  source?: { thread: SampleThread; messageId: string };
  unheard: boolean;
  /** Where its reading was broken off. */
  resume: { sentence: number; at_s: number; dur_s: number } | null;
}

export const sessionOf = (reply: SpokenReply) => reply.source?.thread.row.session ?? '';

/** The fields by which lists name a reply. */
export const nameOf = (reply: SpokenReply) => ({
  id: reply.id,
  at: reply.at,
  session: sessionOf(reply),
  title: reply.source?.thread.row.title ?? '',
});

const textOf = ({ parts }: SampleMessage) =>
  parts.flatMap(({ type, text }) => (type === 'text' ? [String(text)] : [])).join('\n\n');

/** The spoken replies of a server with their heard marks, kept in step with the messages of its threads. */
export class SpokenReplies {
  /** Newest first. */
  all: SpokenReply[] = [];
  /** Recordings that can be played by id but are no replies, such as digests. */
  readonly unlisted: SpokenReply[] = [];
  private lastId = 0;
  private lastMarkedHeard: SpokenReply[] = [];

  constructor(private readonly server: StandIn) {}

  /** Makes a message one that can be read; nothing when it has no words. */
  add(thread: SampleThread, message: SampleMessage, unheard: boolean): SpokenReply | undefined {
    const source = { thread, messageId: message.id };
    const reply = { ...this.plain(textOf(message)), at: message.at, source, unheard };
    if (!reply.sentences.length) return undefined;
    this.all = [reply, ...this.all].sort((one, other) => other.at - one.at);
    this.publish(reply);
    return reply;
  }

  /** A text that belongs to no thread and is listed nowhere. */
  plain(text: string): SpokenReply {
    return { ...scriptOf(text), id: ++this.lastId, at: nowSeconds(), unheard: false, resume: null };
  }

  byId(id: unknown): SpokenReply | undefined {
    return [...this.all, ...this.unlisted].find((reply) => String(reply.id) === String(id));
  }

  /** The replies of one thread, or all without one. */
  of(session: unknown): SpokenReply[] {
    return session ? this.all.filter((reply) => sessionOf(reply) === session) : this.all;
  }

  /** Returns the replies that changed. */
  setUnheard(replies: SpokenReply[], unheard: boolean): SpokenReply[] {
    const changed = replies.filter((reply) => reply.unheard !== unheard);
    for (const reply of changed) {
      reply.unheard = unheard;
      reply.resume = null;
      this.publish(reply);
    }
    return changed;
  }

  /** Marks replies heard in a way that `undo` takes back. */
  markHeard(replies: SpokenReply[]): SpokenReply[] {
    this.lastMarkedHeard = this.setUnheard(replies, false);
    return this.lastMarkedHeard;
  }

  undo(): SpokenReply[] {
    return this.setUnheard(this.lastMarkedHeard.splice(0), true);
  }

  /** Writes a reply's record into its message, and tells the open streams. */
  publish(reply: SpokenReply, live: Json | null = null): void {
    if (!reply.source) return;
    const { thread, messageId } = reply.source;
    const { id, at, unheard, resume, sentences, offsets } = reply;
    const message = thread.messages.find((each) => each.id === messageId);
    if (!message) return;
    message.spoken = { id, at, unheard, resume, live, timeline: { sentences, offsets } };
    thread.push('message', { op: 'replace', message });
    const count = this.of(thread.row.session).filter((each) => each.unheard).length;
    if (count === thread.unheard) return;
    thread.unheard = count;
    pushUnheard(this.server);
  }
}
