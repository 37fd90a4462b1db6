#pragma once
#include "framework/gui/WindowKit.h"
#include "game/accounts/GameAccountManager.h"
#include "game/gui/widgets/HeroBustGui.h"

namespace QV::Gui {

// A platform's name (no icon), shown if the account is linked to that platform for signing in. To add it, write in a
// .template file: `Facebook tag "ID_Facebook" SocialIkon forProvider=facebook.com`
class SocialIkon : public Component {
 public:
  void SetByProviders(const std::vector<IdentityUser::Record>& providers);
  FIELDS(m_ForProvider)

 private:
  std::string m_ForProvider;
};

// Shows who plays with an account, and how he signs in to it. In a window's template, `Card account-card` adds one that
// is named Card. The window's code fills it by `m_Card->show(account, player, isMain)`.
class PlayerAccountInfo : public GUIElement {
 public:
  NEEDS(m_GameAccountManager, m_LegendsManager)
  void show(const FirebaseAccount& account, const Meta::DatabasePlayerInfo& player, bool isMain);
  void switchTo();
  FIELDS(m_Who, m_Name, m_Level, m_Hero, m_Guest, m_Platforms, m_Switch)

 private:
  Ref<Meta::GameAccountManager> m_GameAccountManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<HeroBustGui> m_Who;
  Ref<Label> m_Name, m_Level, m_Hero;
  Ref<Object> m_Guest, m_Platforms, m_Switch;
  FirebaseAccount m_ForAccount;
  Meta::DatabasePlayerInfo m_Player;
};

}  // namespace QV::Gui
