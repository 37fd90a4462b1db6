#include "game/flow/events/OpenProfile.h"
#include "game/flow/events/OpenProgressWindows.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/gui/widgets/ProgressScroll.h"
#include "game/gui/widgets/StepCard.h"

namespace QV::Gui {

// A row for one level of the player: the experience that leads there, and the reward that the level brings.
class PlayerLevelRecordGui : public ProgressLineRecordBase {
 public:
  NEEDS(m_PlayerManager)
  void show(int level) {
    const Meta::PlayerData& data = m_PlayerManager->data;
    const bool isReached = data.playerLevel() >= level;
    InitializeLevel(level, isReached, data.playerLevel() == level);
    m_Xp->setText(level > 1 ? NumberFormatting::Format(data.GetXpToLevelUp(level - 1)) : "");
    m_Xp->setColor(*paletteColor(isReached ? "white" : "dim"));
    m_Card->object().setActive(level > 1);
    if (level > 1)
      m_Card->show(data.PeekRewardForLevel(level - 1),
                   isReached ? RewardBoxGui::State::Claimed : RewardBoxGui::State::Locked);
  }
  FIELDS(m_Xp, m_Card)

 private:
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Label> m_Xp;
  Ref<StepCard> m_Card;
};
COMPONENT(PlayerLevelRecordGui)

// How much experience a hero's card brings, by its rarity.
class PlayerPointsPanelGui : public GUIElement {
 public:
  NEEDS(m_PlayerManager)
  void show(Meta::Rarity rarity) {
    const auto& look = DataPresets::preset<DataPresets::RarityPreset>(rarity);
    m_HeroCardIcon->show({.type = Server::RewardType::HeroCard, .param = std::string(nameOf(rarity))});
    m_Title->setText(translated(look.nameLocalization));
    m_Title->setColor(look.uiColor);
    m_Points->setText(translated("ID_SymbolPlusX", m_PlayerManager->PlayerPointsForCard(nameOf(rarity))));
  }
  FIELDS(m_HeroCardIcon, m_Title, m_Points)

 private:
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<RewardGui> m_HeroCardIcon;
  Ref<Label> m_Title, m_Points;
};
COMPONENT(PlayerPointsPanelGui)

class PlayerLevelScreen : public BigProgressBarScreen {
 public:
  NEEDS(m_PlayerManager)
  void ShowFor(const Events::OpenPlayerLevels& wanted) {
    m_IsOfProfile = !wanted.level;
    showAt(wanted.level.value_or(0));
  }

  void Initialize() override {
    const Meta::PlayerData& data = m_PlayerManager->data;
    const int levels = data.playerLevelMax(), level = std::min(data.playerLevel(), levels);
    m_Level->setText(data.currentLevelText());
    m_Way->setAmount(data.GetProgressToNextLevel());
    m_Counted->setText(data.IsMaxPlayerLevel(level) ? translated("ID_MaximumLevel") : data.xpProgressText() + " XP");
    m_Track->show(
        levels, [](int of, Object& row) { row.get<PlayerLevelRecordGui>()->show(of); },
        [this, &data](int of) {
          const bool isFeature = of > 1 && StepCard::isFeature(data.PeekRewardForLevel(of - 1));
          Object& row = of == 1 ? *m_First : isFeature ? *m_Feature : *m_Step;
          return RowList::Kind{row, row.rect()->size().y};
        });
    InitializeBigBar(level, data.GetProgressToNextLevel());
    constexpr Meta::Rarity ALL[] = {Meta::Rarity::Common, Meta::Rarity::Rare, Meta::Rarity::Epic,
                                    Meta::Rarity::Legendary};
    m_PointsPanels->show<PlayerPointsPanelGui>(std::vector(std::begin(ALL), std::end(ALL)));
  }
  void ConnectEvents() override { refreshOn<Events::XpAddedEvent, Events::LevelUp>(); }
  void OnBack() override {
    BigProgressBarScreen::OnBack();
    if (m_IsOfProfile) m_EventAggregator->Publish(Events::OpenProfile{});
  }
  FIELDS(m_Level, m_Way, m_Counted, m_First, m_Step, m_Feature, m_PointsPanels)

 private:
  Ref<Meta::PlayerManager> m_PlayerManager;
  bool m_IsOfProfile = false;  // opened from the profile, to which it leads back
  Ref<Label> m_Level, m_Counted;
  Ref<Bar> m_Way;
  Ref<Object> m_First, m_Step, m_Feature;
  Ref<Tiles> m_PointsPanels;
};
COMPONENT(PlayerLevelScreen)
OPENED_BY(PlayerLevelScreen, Events::OpenPlayerLevels)

}  // namespace QV::Gui
