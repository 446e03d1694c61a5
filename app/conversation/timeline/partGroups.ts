import type { ContentPart, PartGroup } from '~/conversation/kit/viewMessage';
import { approvalTool, questionTool } from './MessageConverter';

const isWork = (part: ContentPart) =>
  part.type === 'reasoning' ||
  (part.type === 'tool-call' && part.toolName !== questionTool && part.toolName !== approvalTool);

/** Groups each run of reasoning and tool calls that contains a tool call; every other part is on its own. */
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
