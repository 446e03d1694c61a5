import type { NewChatChoices } from '~/core/api/settings/presets';
import { allowsAgent, matchesTrustedModel } from '~/core/sessions/newChat';
import { own } from '~/lib/data/records';

type Scopes = NewChatChoices['scope'];

/** The personas or roles that the agent takes: those that belong to the place, and the others. */
export function groupByScope(ids: string[], scopes: Scopes, agent: string, place: { name: string; cwd: string }) {
  const names = [place.name, place.cwd].filter(Boolean);
  const belongsHere = (id: string) => own(scopes, id)?.projects?.some((project) => names.includes(project));
  const allowed = ids.filter((id) => allowsAgent(own(scopes, id), agent));
  return { here: allowed.filter(belongsHere), others: allowed.filter((id) => !belongsHere(id)) };
}

/** Which of the chosen persona and role the agent does not take. */
export const refusedChoices = (chosen: { persona: string; role: string }, scopes: Scopes, agent: string) =>
  (['persona', 'role'] as const).filter((kind) => chosen[kind] && !allowsAgent(own(scopes, chosen[kind]), agent));

/** A persona shows its private side only to a trusted model, on a server that allows it. */
export const isPrivateMode = (offers: NewChatChoices | undefined, persona: string, model: string) =>
  offers?.private_mode === true &&
  own(offers.scope, persona)?.private === true &&
  matchesTrustedModel(model, offers.trusted_models);
