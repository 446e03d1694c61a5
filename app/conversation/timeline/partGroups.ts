import type { ContentPart, PartGroup } from '~/conversation/kit/viewMessage';
import { approvalTool, questionTool } from './MessageConverter';

const isWork = (part: ContentPart) =>
  part.type === 'reasoning' ||
  (part.type === 'tool-call' && part.toolName !== questionTool && part.toolName !== approvalTool);

/** Bundles each run of thoughts and steps that holds a step; every other part stands alone. */
export function groupMessageParts(parts: ContentPart[]): PartGroup[] {
  const groups: PartGroup[] = [];
  let run: number[] = [];
  const endRun = () => {
    const hasStep = run.some((at) => parts[at]?.type === 'tool-call');
    if (hasStep) groups.push({ groupKey: `work:${run[0]}`, indices: run });
    else groups.push(...run.map((at) => ({ indices: [at] })));
    run = [];
  };
  for (const [at, part] of parts.entries()) {
    if (isWork(part)) run.push(at);
    else {
      endRun();
      groups.push({ indices: [at] });
    }
  }
  endRun();
  return groups;
}
