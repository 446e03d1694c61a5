import type { ToolCallPart } from '~/conversation/kit/viewMessage';
import type { Approval } from '~/core/thread/messageTypes';
import { ApprovalCard } from './ApprovalCard';

/** A permission that is asked for in the conversation itself. */
export const ApprovalToolPart = ({ args }: ToolCallPart) => <ApprovalCard approval={args.approval as Approval} />;
