import type { SessionRow } from '~/core/model/sessionRow';
import { baseName } from '~/core/model/sharedFiles';
import { projectLabel } from '~/core/sessions/projects';
import type { Space } from '~/core/sessions/reads/listAnswers';
import { type ChatRowTests, isUnread } from '~/core/sessions/rows/rowTests';
import { translate } from '~/i18n/runtime';
import { mergeUnique } from '~/lib/data/lists';
import { own } from '~/lib/data/records';
import { type Checkouts, checkoutOrigin, projectCheckouts } from '~/sessions/chats/checkouts';

/** Counts of a space's conversations by state. */
export interface SpaceTally {
  approval: number;
  working: number;
  waiting: number;
  unread: number;
  total: number;
}

export interface SpaceChip {
  space: Space;
  tally: SpaceTally;
}

const projectSpace = 'project:';
const emptyTally: SpaceTally = { approval: 0, working: 0, waiting: 0, unread: 0, total: 0 };

const isCounted = (state: string | undefined): state is 'approval' | 'working' | 'waiting' =>
  state === 'approval' || state === 'working' || state === 'waiting';

/** The spaces of a conversation; one of a checkout also belongs to the project that the checkout was made of. */
export function spacesOf({ spaces = [] }: SessionRow, checkouts = projectCheckouts()): string[] {
  if (!Object.keys(checkouts).length) return spaces;
  const origins = spaces
    .filter((id) => id.startsWith(projectSpace))
    .map((id) => projectSpace + checkoutOrigin(id.slice(projectSpace.length), checkouts));
  return mergeUnique(spaces, origins);
}

/** The spaces to choose from; a project's checkouts are folded into the project. */
function listedSpaces(spaces: Space[], checkouts: Checkouts): Space[] {
  const given = new Set(spaces.map(({ id }) => id));
  const listed = new Map<string, Space>();
  for (const space of spaces) {
    const isCheckout = space.kind === 'project' && Object.hasOwn(checkouts, space.name);
    const origin = isCheckout ? checkoutOrigin(space.name, checkouts) : space.name;
    const id = isCheckout ? projectSpace + origin : space.id;
    if (!isCheckout) listed.set(id, space);
    else if (!given.has(id) && !listed.has(id)) listed.set(id, { id, kind: 'project', name: origin });
  }
  return [...listed.values()];
}

type TallyTests = Pick<ChatRowTests, 'isArchived' | 'stateOf'>;

function addToTally(tally: SpaceTally, row: SessionRow, { stateOf }: TallyTests): void {
  const state = stateOf(row);
  if (isCounted(state)) tally[state] += 1;
  if (isUnread(row)) tally.unread += 1;
  tally.total += 1;
}

/** Counts the conversations that are in any of the chosen spaces, each of them once. */
export function tallyChosenSpaces(chosen: string[], rows: SessionRow[], tests: TallyTests): SpaceTally {
  const checkouts = projectCheckouts();
  const tally = { ...emptyTally };
  for (const row of rows) {
    const isChosen = spacesOf(row, checkouts).some((id) => chosen.includes(id));
    if (isChosen && !row.sealed && !tests.isArchived(row)) addToTally(tally, row, tests);
  }
  return tally;
}

/** Counts the conversations of each space that are neither archived nor sealed. */
export function tallySpaces(
  spaces: Space[],
  rows: SessionRow[],
  tests: TallyTests,
  checkouts = projectCheckouts(),
): SpaceChip[] {
  const tallies = new Map<string, SpaceTally>();
  for (const row of rows) {
    if (row.sealed || tests.isArchived(row)) continue;
    for (const id of spacesOf(row, checkouts)) {
      const tally = tallies.get(id) ?? { ...emptyTally };
      tallies.set(id, tally);
      addToTally(tally, row, tests);
    }
  }
  return listedSpaces(spaces, checkouts).map((space) => ({ space, tally: tallies.get(space.id) ?? emptyTally }));
}

const spaceSections = ['general', 'group', 'project'] as const;
type SpaceSection = (typeof spaceSections)[number];

/** The inbox and the people first, then the groups, then the projects; what is empty is left out. */
export function groupSpaceChips(chips: SpaceChip[]): { kind: SpaceSection; chips: SpaceChip[] }[] {
  const sectionOf = ({ space }: SpaceChip): SpaceSection =>
    space.kind === 'group' || space.kind === 'project' ? space.kind : 'general';
  return spaceSections
    .map((kind) => ({ kind, chips: chips.filter((chip) => sectionOf(chip) === kind) }))
    .filter((section) => section.chips.length > 0);
}

/** A space by its id. That of a project says its name, also while no server lists the project. */
function spaceOfId(id: string, spaces: Space[]): Space | undefined {
  const listed = spaces.find((space) => space.id === id);
  if (listed || !id.startsWith(projectSpace)) return listed;
  return { id, kind: 'project', name: id.slice(projectSpace.length) };
}

/** The project and the tags that a new chat gets from the chosen spaces. */
export function spacesForNewChat(chosen: string[], spaces: Space[]): { project?: string; tags: string[] } {
  const found = chosen.flatMap((id) => spaceOfId(id, spaces) ?? []);
  const projects = found.filter(({ kind }) => kind === 'project');
  const project = projects.length === 1 ? projects[0]?.name : undefined;
  const tags = found.flatMap(({ kind, name }) => {
    if (kind === 'group') return [name];
    return kind === 'project' && name !== project ? [baseName(name)] : [];
  });
  return { project, tags: [...new Set(tags.filter(Boolean))] };
}

/** How much agent mail waits in a space, of which only projects have any. */
export const mailOfSpaces =
  (mail: Record<string, number> = {}) =>
  ({ kind, name }: Space): number =>
    (kind === 'project' && own(mail, name)) || 0;

/** What a space is called on the screen. */
export function spaceName({ kind, name }: Space, t = translate): string {
  if (kind === 'inbox') return t('chats.spaceInbox');
  if (kind === 'people') return t('chats.spaceOthers');
  return kind === 'project' ? projectLabel(name, undefined, t) : name;
}

/** The chosen spaces on one key: the first by its name, the others as a number. */
export function chosenSpacesText(chosen: string[], spaces: Space[], t = translate): string {
  const [first, ...others] = chosen;
  if (first === undefined) return t('chats.anySpace');
  const space = spaceOfId(first, spaces);
  const name = space ? spaceName(space, t) : first;
  return others.length ? t('chats.spacesMore', { name, n: others.length }) : name;
}
