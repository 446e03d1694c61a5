import type { PracticeItem, StyleNode } from '~/core/api/media/practice';
import { stylePathOf } from '~/media/practice/practiceItems';

/** A style with the practices of itself and of all styles below it. */
export interface StyleGroup {
  name: string;
  path: string[];
  practices: PracticeItem[];
  /** The sum of their lengths, and their latest play; in seconds. */
  total: number;
  last: number;
  kids: Map<string, StyleGroup>;
}

/** The top-level groups, in the server's order. Styles that only practices name follow those of the tree. */
export function buildStyleTree(tree: StyleNode[], practices: PracticeItem[]): Map<string, StyleGroup> {
  const top = new Map<string, StyleGroup>();
  const groupIn = (parent: StyleGroup | undefined, name: string) => {
    const siblings = parent?.kids ?? top;
    const path = [...(parent?.path ?? []), name];
    const group = siblings.get(name) ?? { name, path, practices: [], total: 0, last: 0, kids: new Map() };
    siblings.set(name, group);
    return group;
  };
  const addNodes = (nodes: StyleNode[], parent?: StyleGroup) => {
    for (const { name, children } of nodes) addNodes(children, groupIn(parent, name));
  };

  addNodes(tree);
  for (const practice of practices) {
    let group: StyleGroup | undefined;
    for (const name of stylePathOf(practice)) {
      group = groupIn(group, name);
      group.practices.push(practice);
      group.total += practice.duration_s ?? 0;
      group.last = Math.max(group.last, practice.last_played ?? 0);
    }
  }
  return top;
}

export const styleChildrenAt = (tree: StyleNode[], path: string[]): StyleNode[] =>
  path.reduce((nodes, name) => nodes.find((node) => node.name === name)?.children ?? [], tree);

export const startsWithPath = (path: string[], start: string[]) => start.every((name, at) => path[at] === name);

/** The group at a path; undefined for the empty one. */
export function styleGroupAt(level: Map<string, StyleGroup>, [name, ...rest]: string[]): StyleGroup | undefined {
  const group = name === undefined ? undefined : level.get(name);
  return group && rest.length > 0 ? styleGroupAt(group.kids, rest) : group;
}
