import { useMessage } from '~/conversation/kit/Messages';
import type { MessageCustom } from '~/conversation/timeline/MessageConverter';

const nothing: MessageCustom = {};

/** What the rows know of the current message beside its content. */
export const useMessageCustom = (): MessageCustom => useMessage<MessageCustom>().metadata?.custom ?? nothing;
