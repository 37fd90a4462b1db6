#pragma once
#include "framework/tables/GetDataServerAction.h"
#include "framework/texts/LocalizationModule.h"

namespace QV::Server {

// Published before and after a download that renews the player's data within a session.
struct PlayerDataRefresh {
  bool started = false;
};
// Published before and after a new session begins; from then on, all data are those of its player.
struct RelogEvent {
  bool isStart = false, isEnd = false;
};

}  // namespace QV::Server

namespace QV::Meta {
using namespace Corvane::Core;

struct GetQuasarVolleyDataResult : GetDataServerResult {
  std::map<std::string, std::string> localizations;  // the reply's other parts go to receivers (see AddData)
  REPLY(GetDataServerResult, localizations)
};

class GetQuasarVolleyDataServerAction : public GetDataServerAction<GetQuasarVolleyDataResult>,
                                        public Server::IDataChangeServerAction {
 public:
  GetQuasarVolleyDataServerAction(TablesModule& tables, LocalizationModule& texts);
  bool isChangeDone() const override { return true; }

 protected:
  void OnSuccess() override;

 private:
  engine::Ref<LocalizationModule> m_LocalizationModule;
};

}  // namespace QV::Meta
