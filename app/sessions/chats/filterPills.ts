/*
 * Turns the filters set in a list's view into pills, in a fixed order, each with a label and a
 * `clear` that passes a changed view to `setView`. A filter that the list doesn't have gives no
 * pill.
 */
import { agentLabel } from '~/core/sessions/harnesses';
import { translate } from '~/i18n/runtime';
import type { FilterPill } from '~/shell/controls/listTools/ListToolsBar';
import { speechFilterLabels, stateFilterLabels } from './chatsLabels';
import { type ChatsView, filterStates, speechLevels } from './chatsView';

/** The filters that the views of the lists have in common. */
type Filters = Partial<Pick<ChatsView, 'harness' | 'model' | 'tag' | 'net' | 'states' | 'speech' | 'older'>> & {
  show: string;
};

interface PillOptions {
  /**
   * The option that gets no pill, and that clearing the "show" pill restores.
   */
  defaultShow: string;
  /** What the list shows, in words. */
  showLabel: string;
  netName?: (network: string) => string;
  t?: typeof translate;
}

const capitalised = (text: string) => text.charAt(0).toLocaleUpperCase() + text.slice(1);

/** A list's active filters, each with a function that clears it. */
export function filterPills<View extends Filters>(
  view: View,
  setView: (view: View) => void,
  { defaultShow, showLabel, netName = (network) => network, t = translate }: PillOptions,
): FilterPill[] {
  const { show, harness, model, tag, net, states = [], speech = [], older } = view;
  const pill = (key: string, label: string, cleared: Partial<Filters>): FilterPill => ({
    key,
    label,
    // Builds on the view given to `filterPills`, so pills have to be made anew after each change;
    // an older one would bring back its own view's filters.
    clear: () => setView({ ...view, ...cleared }),
  });
  // Each chosen state or level has its own pill: with "approval" and "working" set, clearing
  // "approval" leaves "working". Clearing the harness also clears the model, if the view has that
  // field. `net` is tested by type because the empty text is a choice too.
  const pills = [
    show !== defaultShow && pill('show', showLabel, { show: defaultShow }),
    harness &&
      pill('harness', [agentLabel(harness), model].filter(Boolean).join(' · '), {
        harness: null,
        ...('model' in view && { model: null }),
      }),
    tag && pill('tag', `#${tag}`, { tag: null }),
    typeof net === 'string' && pill('net', netName(net), { net: null }),
    ...filterStates.map(
      (state) =>
        states.includes(state) &&
        pill(`state:${state}`, t(stateFilterLabels[state]), { states: states.filter((other) => other !== state) }),
    ),
    ...speechLevels.map(
      (level) =>
        speech.includes(level) &&
        pill(`speech:${level}`, capitalised(t('threads.filterSpeech', { levels: t(speechFilterLabels[level]) })), {
          speech: speech.filter((other) => other !== level),
        }),
    ),
    older && pill('older', capitalised(t('threads.filterAllTime')), { older: false }),
  ];
  return pills.filter((one) => !!one);
}
