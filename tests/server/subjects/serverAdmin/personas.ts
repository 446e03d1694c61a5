/*
 * Serves which agents and projects each persona may use, plus the trusted models, and lets an
 * admin change both. The GET and the POST give the same answer, built afresh from the state shared
 * with `newChat`. A POST records the user's choice in this subject's own state, merges it over the
 * host's layer and writes the result to the shared state.
 */
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';
import { newChat } from '../conversation/newChat';

interface Layer {
  persona: Record<string, { agents?: string[]; projects?: string[]; private?: boolean }>;
  trusted_models?: string[];
}

const listOf = (value: unknown) => (Array.isArray(value) ? value.map(String) : undefined);

/** The user's own layer over the scope that `newChat` starts with. What results is written back there. */
export const personas = defineSubject({
  state: () => ({ user: { persona: {} } as Layer, host: undefined as Layer | undefined }),
  routes(state, server) {
    const effective = server.state(newChat);
    // Until the first POST this reflects the shared state as it is; afterwards it is the layer
    // kept in `state.host`.
    const hostLayer = (): Layer => state.host ?? { persona: effective.scope, trusted_models: effective.trustedModels };

    const answer = () => ({
      scope: Object.fromEntries(
        [...effective.personas, ...effective.roles].map((id) => [id, { private: false, ...effective.scope[id] }]),
      ),
      layers: { user: state.user, local: hostLayer(), default: { persona: {} } },
      trusted_models: effective.trustedModels,
      private_mode: effective.trustedModels.length > 0,
    });

    function changePersona(host: Layer, { id, agents, projects }: Json): void {
      const name = String(id);
      if (!(name in answer().scope)) throw new HttpError(404, 'no such persona');
      const own = { agents: listOf(agents), projects: listOf(projects) };
      const inherited = host.persona[name];
      // Replaces the user's earlier choice whole, so a field left out now falls back to the host's
      // value and not to the earlier one.
      state.user.persona[name] = own;
      // With ['pi'] as the host's agents, a change that names only projects keeps ['pi']. An empty
      // list counts as a choice, because `??` passes over undefined and null alone.
      const merged = { agents: own.agents ?? inherited?.agents, projects: own.projects ?? inherited?.projects };
      effective.scope = { ...effective.scope, [name]: { ...inherited, ...merged } };
    }

    return [
      get('/personas/scope', answer, { behind: 'lists' }),
      post(
        '/personas/scope',
        ({ body }) => {
          // Has to come before the writes below. Otherwise the user's own changes would count as
          // the host's, and dropping a choice could no longer bring the earlier value back.
          state.host = hostLayer();
          if (body.id) changePersona(state.host, body);
          else state.user.trusted_models = listOf(body.trusted_models);
          // A body without a list leaves the user's choice undefined, which brings the host's
          // models back; an empty list stays empty and turns private mode off.
          effective.trustedModels = state.user.trusted_models ?? state.host.trusted_models ?? [];
          return answer();
        },
        { adminOnly: true },
      ),
    ];
  },
  samples(_, server) {
    server.features.personas = true;
  },
});
