/*
 * Asks for the player's data in the current language and hands the texts of the reply to the
 * localization module.
 */
#include "game/requests/PlayerDataRequest.h"

#include "framework/server/ReplyRecord.h"

namespace QV::Meta {

JSON_RECORD(GetQuasarVolleyDataResult)

GetQuasarVolleyDataServerAction::GetQuasarVolleyDataServerAction(TablesModule& tables, LocalizationModule& texts)
    : GetDataServerAction(tables), m_LocalizationModule(texts) {
  postData.set("language", texts.currentLanguage().name);
}

void GetQuasarVolleyDataServerAction::OnSuccess() {
  // Comes before the base's OnSuccess(), so that whatever this sets off finds the new texts.
  m_LocalizationModule->SetServerLocalizations(
      Texts(serverResult->localizations.begin(), serverResult->localizations.end()));
  GetDataServerAction::OnSuccess();
}

}  // namespace QV::Meta
