// For developers: all small parts of windows, in their forms and in motion. `./run window GuiGalleryDialog` shows them.
#include "framework/gui/SettingsSwitcherGui.h"
#include "framework/gui/Touch.h"
#include "framework/gui/WindowKit.h"
#include "game/gui/widgets/NumberBadgeGui.h"
#include "game/gui/widgets/PlayerIdentity.h"
#include "game/gui/widgets/RewardBoxGui.h"

namespace QV::Gui {

// A label whose text is the name of its own object, or of the one that it lies below.
class GalleryName : public GUIElement {
 public:
  void Initialize() override { get<Label>()->setText((m_IsOwn ? &object() : object().parent())->name()); }
  FIELDS(m_IsOwn)

 private:
  bool m_IsOwn = false;
};
COMPONENT(GalleryName)

// Switches samples off and on, so that animations which run only once are seen again and again.
class GalleryReplay : public Component {
 public:
  void onEnabled() override { start(replay()); }

 private:
  Routine replay() {
    constexpr float EVERY = 2.5f;
    while (true) {
      co_await unscaledSeconds(EVERY);
      for (auto& cell : object().children()) {
        Object& sample = *cell->find("Sample");
        sample.setActive(false);
        sample.setActive(true);
      }
    }
  }
};
COMPONENT(GalleryReplay)

class GalleryWidgetsTab : public GUITab {
 public:
  void Initialize() override {
    using enum RewardBoxGui::State;
    constexpr int BADGES[] = {0, 7, 99, 150}, TITLES[] = {0, 1, 5}, FLAGS[] = {1, 2, 12}, ICONS[] = {1, 12, 10061};
    auto each = [](Ref<Tiles>& tiles, const auto& values, auto show) {
      tiles->show(int(std::size(values)), [&](int i, Object& tile) { show(tile, values[i]); });
    };
    each(m_Badges, BADGES, [](Object& tile, int count) { tile.below<NumberBadgeGui>()->Set(count); });
    each(m_Titles, TITLES, [](Object& tile, int id) { tile.below<PlayerTitleGui>()->Initialize(id); });
    each(m_Icons, ICONS, [](Object& tile, int id) { tile.below<PlayerIconGui>()->Initialize(id); });
    each(m_Flags, FLAGS, [](Object& tile, int id) { tile.below<FlagGui>()->Initialize(id); });
    const Server::RewardDataRaw reward{Server::RewardType::HeroCard, 36, 0, 0, "Zoe"};
    const RewardBoxGui::State states[] = {Shown, Locked, Claimable, Claimed};
    each(m_Rewards, states, [&](Object& tile, auto state) { tile.get<RewardBoxGui>()->show(reward, state, [] {}); });
    const double end = Time::unscaledNow() + 4000;
    each(m_Countdowns, BADGES, [&](Object& tile, int) {
      tile.below<TimeUpdater>()->Initialize([end] { return int(end - Time::unscaledNow()); });
    });
    m_Switcher->Initialize({"ID_Rarity_Common", "ID_Claim", "ID_ClaimRewards"}, 1);
  }
  FIELDS(m_Badges, m_Titles, m_Icons, m_Flags, m_Rewards, m_Countdowns, m_Switcher)

 private:
  Ref<Tiles> m_Badges, m_Titles, m_Icons, m_Flags, m_Rewards, m_Countdowns;
  Ref<SettingsSwitcherGui> m_Switcher;
};
COMPONENT(GalleryWidgetsTab)

// Writes what a finger does on its object.
class GalleryTouch : public Component {
 public:
  void onCreated() override {
    auto& touched = *Ref<GuiDragDetector>(get<GuiDragDetector>());
    touched.Clicked.add(this, [this](Vector2) { m_Told->setText("tap"); });
    touched.Dragged.add(this, [this](Vector2, Vector2 way, bool isOver) {
      m_Told->setText(!isOver ? "drags" : way == Vector2{} ? "long press" : "dragged");
    });
  }
  FIELDS(m_Told)

 private:
  Ref<Label> m_Told;
};
COMPONENT(GalleryTouch)

}  // namespace QV::Gui
