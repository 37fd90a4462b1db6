#include "framework/device/SoundsManager.h"
#include "framework/presets/ScavengeHuntTheme.h"
#include "game/flow/events/EventGains.h"
#include "game/gui/widgets/HeroBustGui.h"
#include "game/gui/widgets/PopupElementGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "game/liveevents/ScavengerHuntManager.h"
#include "game/liveevents/TugOfWarManager.h"

namespace QV::Gui {

// Points or tokens that a battle has brought; for points, also how far the player now is on the way to the next reward.
class EventGainGui : public GUIElement {
 public:
  struct Gain {
    std::string sprite;
    std::string name;
    int amount;
    const Meta::LadderEvent* ladder = nullptr;
    std::string face = {};            // picture of the hero of the week, shown instead of the sign
    std::optional<Color> color = {};  // colour of the scavenger hunt's theme
  };
  void show(const Gain& gain) {
    m_Ground->object().setActive(gain.color.has_value());
    if (gain.color) m_Ground->setColor(gain.color->withAlpha(m_Ground->alpha()));
    m_Face->object().setActive(!gain.face.empty());
    if (!gain.face.empty()) m_Face->show(gain.face);
    m_Sign->object().setActive(gain.face.empty());
    m_Sign->setSprite(gain.sprite);
    m_Sign->setColor(*paletteColor(gain.ladder ? "action" : "white"));  // white leaves tokens in their own colours
    m_GainText->setText(translated("ID_SymbolPlusX", gain.amount));
    m_Name->setText(translated(gain.name));
    m_Way->object().setActive(gain.ladder);
    if (gain.ladder) m_Way->setAmount(gain.ladder->partOfNextTier());
  }
  FIELDS(m_Ground, m_Face, m_Sign, m_GainText, m_Name, m_Way)

 private:
  Ref<Image> m_Ground, m_Sign;
  Ref<HeroBustGui> m_Face;
  Ref<Label> m_GainText, m_Name;
  Ref<Bar> m_Way;
};
COMPONENT(EventGainGui)

// Shows after a battle what it has brought for the events that run now.
class EventGainsPopup : public PopupElementGui {
 public:
  NEEDS(m_TugOfWarManager, m_HeroOfTheWeekManager, m_ScavengerHuntManager)
  void ShowFor(const Events::EventGainsSeen& seen) {
    const std::string theme = m_ScavengerHuntManager ? m_ScavengerHuntManager->themeId() : "";
    const auto& look = DataPresets::ScavengeHuntTheme::of(theme);
    const auto& [hunt, week, tow] =
        std::tie(seen.battle.scavengeBattleData, seen.battle.hotwBattleData, seen.battle.towData);
    m_All.clear();
    if (hunt) m_All.push_back({look.token, look.currencyNameLoc, hunt->gained, nullptr, "", look.themeColor});
    if (week) m_All.push_back({"HeroTokens", "ID_CurrencyHeroTokens", week->gained});
    if (week) m_All.push_back({"star", "ID_HeroOfTheWeek", week->gainedPoints, &*m_HeroOfTheWeekManager, faceOfWeek()});
    if (tow) m_All.push_back({"star", "ID_TOW_NAME", tow->gainedPoints, &*m_TugOfWarManager});
    std::erase_if(m_All, [](const EventGainGui::Gain& gain) { return gain.amount < 1; });
    if (m_All.empty()) return;
    ShowPopup();
    PlaySound(m_GainSound);
  }
  void Initialize() override {
    constexpr float EDGES = 24, A_GAIN = 100;
    Rect& plate = *m_Gains->object().parent()->rect();
    plate.setSize({plate.size().x, EDGES + A_GAIN * float(m_All.size())});
    m_Gains->show<EventGainGui>(m_All);
  }
  FIELDS(m_Gains, m_GainSound)

 private:
  std::string faceOfWeek() const {
    const Meta::PlayerLegend* hero = m_HeroOfTheWeekManager->hero();
    return hero ? hero->skinName() : "";
  }

  OptionalRef<Meta::ScavengerHuntManager> m_ScavengerHuntManager;
  OptionalRef<Meta::TugOfWarManager> m_TugOfWarManager;
  OptionalRef<Meta::HeroOfTheWeekManager> m_HeroOfTheWeekManager;
  std::vector<EventGainGui::Gain> m_All;
  Ref<Tiles> m_Gains;
  OptionalRef<SoundEntryBase> m_GainSound;
};
COMPONENT(EventGainsPopup)
OPENED_BY(EventGainsPopup, Events::EventGainsSeen)

}  // namespace QV::Gui
