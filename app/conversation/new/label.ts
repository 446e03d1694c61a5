import type { NewChatChoices, NewChatRequest } from '~/core/model/newChatChoices';
import { baseName } from '~/core/model/sharedFiles';
import { serverNameAt } from '~/core/servers/pairings';
import { newChatAgentLabel } from '~/core/sessions/newChat';
import { hasSeveralServers } from '~/core/sessions/reads/across';
import type { Translate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';

/** Whom and what the words of a new chat are for. */
export const newChatLabel = ({ person, form, server }: NewChatChoices, t: Translate, chat?: NewChatRequest) =>
  person
    ? `${t('newChat.to')} ${person.name}`
    : dotted(
        hasSeveralServers() && serverNameAt(server),
        chat?.where ?? baseName(form.folder ?? ''),
        newChatAgentLabel(chat?.agent ?? form.ownAgent),
      );
