/*
 * Lists the server's prompts together with the personas and roles of `newChat`, and on request
 * shows the text that one of them gives an agent. A single route does both: without a `persona` in
 * the query it lists, with one it shows that persona. The prompts are empty until the samples are
 * added, whereas the personas are read from the shared state at each request.
 */
import { HttpError, type Json } from '../../http/answers';
import { get } from '../../http/route';
import { defineSubject } from '../../subject';
import { newChat } from '../conversation/newChat';

/**
 * Kept apart from the text below because the voice prompt shows both twice: joined as its whole
 * text, and singly among its parts.
 */
const spoken = 'Your replies are read aloud.\nBegin with the result, and keep code out of your sentences.';
const chips = 'End with up to three likely answers, each on a line that begins with "»".';

/**
 * Each entry shows a different case: a prompt made of parts, one that is overridden, one that is
 * switched off, and one that could not be read and so has just a key and an error.
 */
const samplePrompts: Json[] = [
  {
    key: 'voice',
    title: 'Talking by voice',
    what: 'Tells an agent that its replies are heard, not read.',
    when: 'At the start of every chat.',
    used_by: ['claude', 'codex', 'pi'],
    source: 'prompts/voice.md',
    text: `${spoken}\n\n${chips}`,
    parsed: ['Lines that begin with “»”.'],
    parts: [
      { key: 'spoken', label: 'Spoken style', text: spoken },
      { key: 'chips', label: 'Suggested replies', when: 'unless switched off', text: chips, parsed: ['»'] },
    ],
    also: [{ label: 'Dictated message', when: 'with each one', text: 'This was dictated; words may be misheard.' }],
  },
  {
    key: 'titles',
    title: 'Thread titles',
    what: 'Asks for a short title.',
    when: 'After the first reply.',
    source: 'the server’s settings',
    overridden: 'MIVORA_TITLE_PROMPT',
    text: 'Name this conversation in at most six words.',
  },
  {
    key: 'memory',
    title: 'Memories',
    what: 'Adds what earlier chats noted about the project.',
    when: 'At the start of a chat in a known project.',
    source: 'the memory store',
    enabled: false,
    text: '',
  },
  { key: 'recap', error: 'prompts/recap.md was not found' },
];

/** The prompts that the server adds, and the personas of `newChat` as an agent gets them. */
export const prompts = defineSubject({
  state: () => ({ prompts: [] as Json[] }),
  routes(state, server) {
    const offered = server.state(newChat);
    // A function, so that changes to the personas or their scope show at the next request. Roles
    // carry no `private` field.
    const personas = () => [
      ...offered.personas.map((id) => ({ id, kind: 'persona', private: offered.scope[id]?.private })),
      ...offered.roles.map((id) => ({ id, kind: 'role' })),
    ];
    return [
      get('/settings/prompts', async ({ query }) => {
        const id = query.get('persona');
        // Only a missing parameter gives the list; an empty one counts as an id and is looked up
        // below.
        if (id === null) return { ...state, personas: personas(), persona_agents: ['claude', 'pi', 'codex'] };
        if (!personas().some((persona) => persona.id === id)) throw new HttpError(404, 'no such persona');
        // Imitates the time a real answer takes. An unknown persona is refused before this wait.
        await server.timers.sleep(server.wordMs);
        const agent = query.get('agent');
        const text = `You are Ada’s ${id}.\n\nKeep to that role, and say so when a question lies outside it.`;
        // Codex gets the text put before the conversation; any other agent, or none at all, is
        // answered with 'system'.
        return { agent, via: agent === 'codex' ? 'prepend' : 'system', text };
      }),
    ];
  },
  samples(state, server) {
    server.features.prompts_view = true;
    state.prompts = samplePrompts;
  },
});
