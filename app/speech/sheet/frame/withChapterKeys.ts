import { Children, Fragment, isValidElement, type ReactNode } from 'react';

function flatten(nodes: ReactNode): ReactNode[] {
  const opened = Children.map(nodes, (node) =>
    isValidElement<{ children?: ReactNode }>(node) && node.type === Fragment ? flatten(node.props.children) : node,
  );
  return opened ?? [];
}

const isJumpKey = (node: ReactNode) =>
  isValidElement<{ className?: string }>(node) && node.props.className?.split(' ').includes('jump') === true;

/** Puts the chapter keys around the keys with the class "jump", or around all keys when none has it. */
export function withChapterKeys(transport: ReactNode, previous: ReactNode, next: ReactNode): ReactNode[] {
  const keys = flatten(transport);
  const first = Math.max(0, keys.findIndex(isJumpKey));
  const end = keys.findLastIndex(isJumpKey) + 1 || keys.length;
  return [...keys.slice(0, first), previous, ...keys.slice(first, end), next, ...keys.slice(end)];
}
