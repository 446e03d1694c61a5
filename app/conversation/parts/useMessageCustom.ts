import { useMessage } from '~/conversation/kit/Messages';
import type { MessageCustom } from '~/conversation/timeline/MessageConverter';

const nothing: MessageCustom = {};

/** The current message's data besides its content. */
export const useMessageCustom = (): MessageCustom => useMessage<MessageCustom>().metadata?.custom ?? nothing;
