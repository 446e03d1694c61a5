/*
 * Builds the list of chat links from the dashboard's places and agents. With five places and the
 * agents claude and codex present, it gives four links with claude, then one for the first place
 * with codex.
 */
import { withQuery } from '~/core/api/query';
import { agentLabel } from '~/core/sessions/harnesses';
import type { Dashboard } from '~/core/sessions/reads/dashboardAnswer';

const quickStartAgents = ['claude', 'codex', 'pi', 'hermes', 'opencode', 'antigravity', 'grok'];
const usualAgent = 'claude';
const maxPlaces = 4;

/** Links that start a chat: the first places with the default agent, then the first place with every other agent. */
export function quickStarts({ places, agents }: Pick<Dashboard, 'places' | 'agents'>) {
  // Keeps the order of `agents`, which also orders the links for the first place. Agents that
  // aren't in the list above get no link, even if present.
  const present = agents
    .filter(({ name, present }) => present && quickStartAgents.includes(name))
    .map(({ name }) => name);
  // With codex and pi present but not claude, codex is preferred. With none present it is still
  // claude, so places always get their links.
  const preferred = present.includes(usualAgent) ? usualAgent : (present[0] ?? usualAgent);
  const start = ({ name, path, mail = 0 }: Dashboard['places'][number], agent: string) => ({
    label: `${name} · ${agentLabel(agent)}`,
    to: withQuery('/new', { cwd: path, agent }),
    mail,
  });
  // Undefined without places; the result is then an empty list.
  const [first] = places;
  return [
    ...places.slice(0, maxPlaces).map((place) => start(place, preferred)),
    ...(first ? present.filter((agent) => agent !== preferred).map((agent) => start(first, agent)) : []),
  ];
}
