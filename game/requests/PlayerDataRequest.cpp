#include "game/requests/PlayerDataRequest.h"

#include "framework/server/ReplyRecord.h"

namespace QV::Meta {

JSON_RECORD(GetQuasarVolleyDataResult)

GetQuasarVolleyDataServerAction::GetQuasarVolleyDataServerAction(TablesModule& tables, LocalizationModule& texts,
                                                                 IAnalyticsUser* analytics)
    : GetDataServerAction(tables), m_LocalizationModule(texts), m_Analytics(analytics) {
  postData.set("language", texts.currentLanguage().name);
}

void GetQuasarVolleyDataServerAction::OnSuccess() {
  m_LocalizationModule->SetServerLocalizations(
      Texts(serverResult->localizations.begin(), serverResult->localizations.end()));
  GetDataServerAction::OnSuccess();
  if (!m_Analytics || !serverResult->configuration) return;
  m_Analytics->SetUserProperty("config_version", std::to_string(serverResult->configuration->timestamp));
  m_Analytics->SetUserProperty("config_variant", serverResult->configuration->variant);
}

}  // namespace QV::Meta
