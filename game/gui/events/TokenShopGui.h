#pragma once
#include "framework/gui/WindowKit.h"
#include "game/flow/player/PlayerManager.h"
#include "game/liveevents/TokenShop.h"

namespace QV::Gui {

// The shop of an event: what its tokens buy, and how many tokens the player has earned today.
// A window's template adds the shop by the line `Shop token-shop`: the object's name, and the shop's own template.
class TokenShopGui : public GUIElement {
 public:
  NEEDS(m_PlayerManager)
  void show(Meta::TokenShop& shop);
  FIELDS(m_Bar, m_BarBoostLine, m_BoosterMultiplierText, m_ProgressText, m_ResetTime, m_Groups)

 private:
  Task<> purchase(Meta::TokenShop::Deal deal);
  void showDay();

  Ref<Meta::PlayerManager> m_PlayerManager;
  Meta::TokenShop* m_Shop = nullptr;
  Ref<Bar> m_Bar;
  Ref<Rect> m_BarBoostLine;  // up to this line, the tokens of a day are multiplied
  Ref<Label> m_BoosterMultiplierText, m_ProgressText;
  Ref<TimeUpdater> m_ResetTime;
  Ref<Tiles> m_Groups;
};

// How many tokens the player has. It counts up or down to what he has now.
class TokensBoxGui : public GUIElement {
 public:
  NEEDS(m_PlayerManager)
  void show(Server::Currency currency);
  void ConnectEvents() override;
  void DisconnectEvents() override { m_ToTween.kill(); }
  FIELDS(m_ValueText)

 private:
  void showValue(int value);
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Label> m_ValueText;
  Server::Currency m_Currency{};
  int m_CurrentValue = 0;
  Tween m_ToTween;
};

}  // namespace QV::Gui
