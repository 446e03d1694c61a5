import * as v from 'valibot';
import { errorText } from '~/core/model/apiError';
import { serverSession } from '~/core/model/ids';
import { get, post, slow } from '~/core/net/call';
import { list, trimmed } from '~/lib/data/fields';
import { cut } from '~/lib/text';

const contextLength = 4_000;

const replyPattern = v.object({
  name: v.string(),
  label: v.string(),
  /** "tone" rewrites a text, "answers" proposes other replies, "message" acts on a message. */
  kind: v.string(),
});

/** A named transformation of a text, which the server runs with a model. */
export type ReplyPattern = v.InferOutput<typeof replyPattern>;

export const fetchPatterns = (server: string) =>
  get('/patterns', v.object({ patterns: list(replyPattern) }), { server });

interface PatternRequest {
  session?: string;
  pattern: string;
  text: string;
  context?: string;
}

/** Exactly one of the fields is set. */
export interface PatternResult {
  replies?: string[];
  text?: string;
  error?: string;
}

/** The error of a pattern that gave nothing usable. */
export const noPatternAnswer = 'no answer';

const patternAnswer = v.object({ replies: list(v.pipe(v.string(), v.regex(/\S/))), text: trimmed });

/** Runs a pattern. Never rejects. */
export async function runPattern({ session, pattern, text, context }: PatternRequest): Promise<PatternResult> {
  try {
    // A chat that the phone bridges is not named: that would route the request to the phone, which has no models.
    const body = {
      session: serverSession(session) ?? '',
      pattern,
      text,
      context: context && cut(context, contextLength),
    };
    const answer = await post('/patterns/run', body, patternAnswer, slow);
    if (answer.replies.length > 0) return { replies: answer.replies };
    return answer.text ? { text: answer.text } : { error: noPatternAnswer };
  } catch (failure) {
    return { error: errorText(failure) };
  }
}
