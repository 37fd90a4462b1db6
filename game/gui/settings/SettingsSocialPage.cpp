#include "framework/accounts/Authentication.h"
#include "game/gui/settings/PlayerAccountInfo.h"

namespace QV::Gui {

// The account that is played now, and others on this device to which the player can switch.
class SettingsSocialPage : public GUIDialog {
 public:
  NEEDS(m_GameAccountManager, m_Authentication)
  void Initialize() override { UpdateByAccounts(); }
  void ConnectEvents() override {
    hear<Events::GameAccountChangedEvent>([this](auto&) { UpdateByAccounts(); });
  }
  FIELDS(m_MainAccount, m_OtherAccounts, m_Nobody)

 private:
  void UpdateByAccounts() {
    m_MainAccount->show(m_Authentication->primaryAccount(), m_GameAccountManager->currentAccount(), true);
    std::vector<std::pair<FirebaseAccount, Meta::DatabasePlayerInfo>> others;
    for (const FirebaseAccount& account : m_Authentication->otherAccounts())
      if (auto player = Meta::GameAccountManager::GetPlayerInfo(account)) others.emplace_back(account, *player);
    m_OtherAccounts->show(int(others.size()), [&](int i, Object& card) {
      card.get<PlayerAccountInfo>()->show(others[size_t(i)].first, others[size_t(i)].second, false);
    });
    m_Nobody->setActive(others.empty());
  }

  Ref<Meta::GameAccountManager> m_GameAccountManager;
  Ref<Authentication> m_Authentication;
  Ref<PlayerAccountInfo> m_MainAccount;
  Ref<Tiles> m_OtherAccounts;
  Ref<Object> m_Nobody;
};
COMPONENT(SettingsSocialPage)

}  // namespace QV::Gui
