import type { ToolCallPart } from '~/conversation/kit/viewMessage';
import { ToolStep } from '~/conversation/parts/work';
import { ApprovalCard } from './ApprovalCard';

/** A permission that is asked for in the conversation itself. */
export const ApprovalToolPart = (call: ToolCallPart) =>
  call.args.approval ? <ApprovalCard approval={call.args.approval} /> : <ToolStep {...call} />;
