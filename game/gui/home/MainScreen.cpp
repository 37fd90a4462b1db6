#include "engine/core/Content.h"
#include "engine/core/Engine.h"
#include "framework/gui/WindowKit.h"
#include "game/flow/events/HomeEvents.h"
#include "game/flow/player/DatabasePlayerData.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/widgets/MainScreenButtonBase.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/progression/SeasonManager.h"

namespace QV::Gui {

// The main screen of the menu: the chosen hero, and buttons that lead to a match and to all other windows.
class MainScreen : public GUIScreen {
 public:
  NEEDS(m_LegendsManager, m_SeasonManager)

  void Initialize() override {
    for (auto* button : object().all<MainScreenButtonBase>()) button->object().setActive(button->isUnlocked());
    const std::string& stage = m_SeasonManager->rawData().seasonUiSettings.mainScreenBg;
    m_Hero->setWorld(Content::find(stage, ".template") ? stage : "HomeStage");
    const Meta::PlayerLegend& hero = *m_LegendsManager->selected;
    m_Hero->show(HeroLook::of(hero));
    m_HeroName->setText(hero.name());
    m_HeroLevel->setText(translated("ID_LevelX", hero.levelClampedGui()));
    m_Upgrade->setActive(hero.CanShowBadge(false));
  }
  void ConnectEvents() override {
    refreshOn<Events::HeroDataChanged, Events::HeroWeaponsChanged, Meta::LegendsManager::LegendOrSkinChanged,
              Meta::LegendsManager, Events::MainScreenButtonsChanged>();
  }
  void onEnabled() override {
    GUIScreen::onEnabled();
    fitStage();
  }
  void onResized() override { fitStage(); }
  void onLateFrame() override { fitLeft(); }
  void OnBack() override { (void)leave(); }
  void showHero() { m_EventAggregator->Publish(Events::OpenHeroDetails{m_LegendsManager->selected}); }
  FIELDS(m_Hero, m_Left, m_Who, m_HeroName, m_HeroLevel, m_Upgrade)

 private:
  // On a short screen the hero is smaller, so that he stands free between the bar above him and the buttons below. On a
  // very tall one he is larger, so that the towers behind him reach its upper edge.
  void fitStage() {
    // TALL: the height of a screen on which the stage has its full size. FEET: how high the hero stands, as a part of
    // the stage.
    constexpr float TALL = 2340, STAGE = 2600, FEET = 0.32f, LEAST = 0.78f;
    const float height = object().rect()->size().y, filling = (height / STAGE - FEET) / (1 - FEET);
    const float scale = std::max(std::clamp(height / TALL, LEAST, 1.f), filling);
    engine::Rect& stage = *m_Hero->object().rect();
    stage.setSizeDelta({0, STAGE * scale});
    // Keeps the hero's feet at the same height. The menu's bar covers the gap below a smaller stage.
    stage.setAnchoredPosition({0, STAGE * FEET * (1 - scale)});
  }
  // In a party, a short screen has too little room for all that stands beside the hero. So these parts become smaller,
  // and no button lies on the hero's name.
  void fitLeft() {
    constexpr int LOWER_LEFT = 0, UPPER_LEFT = 1;
    const auto corners = m_Left->worldCorners();
    const float height = (corners[UPPER_LEFT].y - corners[LOWER_LEFT].y) / m_Left->object().localScale().y;
    const float room = corners[UPPER_LEFT].y - m_Who->worldCorners()[UPPER_LEFT].y;
    m_Left->object().setLocalScale(Vector3::one() * std::min(1.f, room / std::max(height, room)));
  }
  Task<> leave() {
    const std::string exit = translated("ID_ExitGame");
    const bool isSure = co_await ask(exit, translated("ID_ExitGameText"), exit);
    if (isSure) Engine::current().quit();
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::SeasonManager> m_SeasonManager;
  Ref<HeroImage> m_Hero;
  Ref<Rect> m_Left, m_Who;
  Ref<Label> m_HeroName, m_HeroLevel;
  Ref<Object> m_Upgrade;
};
COMPONENT(MainScreen)
OPERATION(MainScreen, showHero)

}  // namespace QV::Gui
