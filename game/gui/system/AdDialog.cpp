#include "engine/core/Random.h"
#include "framework/gui/WindowKit.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/models/HeroImage.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/shop/VideoPlayer.h"

namespace QV::Gui {

// Stands in for the platform's advertisement: one of the game's heroes presents himself. Whoever leaves early gets
// nothing.
class AdDialog : public GUIDialog, public Meta::IBlockDataRefresh {
 public:
  bool NeedBlockRefresh() const override { return true; }  // a refresh would close it, and the reward would be lost
  NEEDS(m_VideoPlayer, m_LegendsManager)
  void ShowFor(const Events::ShowAd&) {
    const auto& heroes = m_LegendsManager->availableLegends;
    m_Presented = heroes[size_t(Random::between(0, int(heroes.size())))];
    ShowDialog();
  }
  void Initialize() override {
    if (!m_Presented) m_Presented = m_LegendsManager->selected;
    m_Name->setText(m_Presented->name());
    m_Hero->show(HeroLook::of(*m_Presented, m_Presented->startWeapon()));
    m_Ends = Time::unscaledNow() + SECONDS;
  }
  void onFrame() override {
    const double left = m_Ends - Time::unscaledNow();
    m_Bar->setAmount(float(1 - std::max(left, 0.) / SECONDS));
    if (left <= 0) end(true);
  }
  void OnBack() override { end(false); }
  void ConnectEvents() override { menu().liftWaits(true); }  // the wait for the advertisement would block all touches
  void DisconnectEvents() override {
    menu().liftWaits(false);
    if (m_VideoPlayer) m_VideoPlayer->finish(false);  // in case the dialog was closed without end()
  }
  FIELDS(m_Hero, m_Name, m_Bar)

 private:
  static constexpr double SECONDS = 5;
  void end(bool isWatched) {
    if (isBusy()) return;  // it is just opening or closing
    HideDialog();
    m_VideoPlayer->finish(isWatched);
  }

  Ref<Meta::VideoPlayer> m_VideoPlayer;
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerLegend> m_Presented;
  double m_Ends = 0;
  Ref<HeroImage> m_Hero;
  Ref<Label> m_Name;
  Ref<Bar> m_Bar;
};
COMPONENT(AdDialog)
OPENED_BY(AdDialog, Events::ShowAd)

}  // namespace QV::Gui
