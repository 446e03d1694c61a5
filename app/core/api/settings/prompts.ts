import * as v from 'valibot';
import { type CallOptions, get, withQuery } from '~/core/net/call';
import { flag, idText, list, maybe, text, texts, unlessFalse } from '~/lib/data/fields';

const aside = v.object(texts('label', 'when', 'text'));
const part = v.object({
  key: v.fallback(idText, ''),
  ...texts('label', 'when', 'text', 'overridden'),
  parsed: list(v.string()),
});

const prompt = v.object({
  key: idText,
  ...texts('title', 'what', 'when', 'source', 'error'),
  /** Missing where the prompt could not be read; then `error` says why. */
  text: maybe(v.string()),
  /** The server setting that overrides the text. */
  overridden: text,
  enabled: unlessFalse,
  used_by: list(v.string()),
  /** What the app reads back from the answers. */
  parsed: list(v.string()),
  parts: list(part),
  also: list(aside),
});

/** A prompt that the server sends to its models, and when it is used. */
export type PromptEntry = v.InferOutput<typeof prompt>;

const persona = v.object({ id: v.string(), kind: text, private: flag });
export type PromptPersona = v.InferOutput<typeof persona>;

const catalog = v.object({
  prompts: list(prompt),
  personas: list(persona),
  persona_agents: list(v.string()),
});

export const fetchPrompts = (options?: CallOptions) => get('/settings/prompts', catalog, options);

/** What a persona says to one agent. `via` is "prepend" where it goes before the first message. */
export const fetchPersonaPrompt = (persona: string, agent: string, options?: CallOptions) =>
  get(withQuery('/settings/prompts', { persona, agent }), v.object(texts('via', 'agent', 'text')), options);
