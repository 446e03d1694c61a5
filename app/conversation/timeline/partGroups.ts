import type { ContentPart, PartGroup } from '~/conversation/kit/viewMessage';
import { approvalTool, questionTool } from './MessageConverter';

const isWork = (part: ContentPart) =>
  part.type === 'reasoning' ||
  (part.type === 'tool-call' && part.toolName !== questionTool && part.toolName !== approvalTool);

/** Bundles each run of thoughts and steps that holds a step; every other part stands alone. */
export function groupMessageParts(parts: ContentPart[]): PartGroup[] {
  const groups: PartGroup[] = [];
  for (let at = 0; at < parts.length; ) {
    let end = at;
    while (end < parts.length && isWork(parts[end] as ContentPart)) end += 1;
    const run = parts.slice(at, end);
    if (run.some(({ type }) => type === 'tool-call')) {
      groups.push({ groupKey: `work:${at}`, indices: run.map((_, index) => at + index) });
    } else {
      end = Math.max(end, at + 1);
      for (let alone = at; alone < end; alone += 1) groups.push({ indices: [alone] });
    }
    at = end;
  }
  return groups;
}
