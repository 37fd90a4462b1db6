/*
 * Draws a hero's whole path as one scrolled list, together with tiles for his perks. Initialize
 * turns the path definition into flat lines, and the list calls fill to draw a line either as a
 * level heading or as a row of up to three nodes. The elements keep no progress of their own: they
 * ask the hero whenever they are shown, so a hero event only has to draw them anew. A press on a
 * node or a heading publishes an event, while a press on a perk scrolls the list to one of its
 * nodes.
 */
#include "engine/effects/Particles.h"
#include "engine/world/MeshImage.h"
#include "framework/gui/WindowKit.h"
#include "game/gui/heroes/HeroParts.h"
#include "game/gui/widgets/FrenzyBadgeGui.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/HeroTexts.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/heroes/roster/HeroPath.h"
#include "game/heroes/roster/WeaponCatalogue.h"

namespace QV::Gui {

// Nodes that the hero has are violet, nodes that he can have now are green, all others are dull.
static Color colorOf(bool isClaimed, bool canBeClaimed) {
  // A claimed node is violet whatever the second argument says. Callers that only tell reached
  // from not reached pass false for it.
  return *paletteColor(isClaimed ? "epic" : canBeClaimed ? "good" : "raised");
}

// One node of a row, drawn from the hero's present state. The row calls show for all three of its
// places, even for those that have no node.
class HeroPathSmallNodeGui : public GUIElement {
 public:
  void show(Meta::PlayerLegend& hero, Meta::NodePlace place) {
    m_Hero = hero;
    m_Place = place;
    const HeroUpgradeNode* node = hero.heroPathDefinition().GetNode(place.level, place.row, place.index);
    object().setActive(node != nullptr);
    // An empty place hides itself and stops here, since all that follows reads the node. The call
    // above also brings the element back when it is later shown for a place that has a node.
    if (!node) return;
    const bool isClaimed = hero.IsHeroPathNodeUnlocked(place), canBeClaimed = hero.CanUnlockHeroPathNode(place);
    const bool isPerk = node->as<HeroUpgradePerkActive>() || node->as<HeroUpgradePerkPassive>(),
               isSlot = node->as<HeroUpgradeBoosterSlot>();
    m_Plate->setColor(colorOf(isClaimed, canBeClaimed));
    m_Plate->setEdgeColor(edgeOfNode(*node, isClaimed));
    m_Glow->setActive(canBeClaimed);
    m_Icon->setSprite(nodeText(hero, place).icon);
    for (auto& sign : {m_Icon, m_Better}) sign->setAlpha(isClaimed || canBeClaimed ? 1 : 0.65f);
    m_Better->object().setActive(node->as<HeroUpgradePerkPassive>());  // such a perk improves an ability of the hero
    m_Kind->object().setActive(isPerk || isSlot);
    m_Kind->setText(translated(isSlot ? "ID_NodeBooster" : "ID_NodePerk"));
    m_Kind->get<Image>()->setColor(*paletteColor(isSlot ? "friend" : "action"));
    m_Tick->setActive(isClaimed);
    // Perks and booster slots are larger than other nodes, as they change how one plays.
    m_Core->setLocalScale(Vector3::one() * (isPerk || isSlot ? 1.12f : 0.86f));
  }
  void celebrate() { m_Burst->play(); }
  void press() { m_EventAggregator->Publish(Events::OpenNode{m_Hero, m_Place}); }
  FIELDS(m_Core, m_Glow, m_Plate, m_Icon, m_Better, m_Kind, m_Tick, m_Burst)

 private:
  Ref<Meta::PlayerLegend> m_Hero;
  Meta::NodePlace m_Place;
  Ref<Object> m_Core, m_Glow, m_Tick;
  Ref<Image> m_Plate, m_Icon, m_Better;
  Ref<Label> m_Kind;
  Ref<Particles> m_Burst;
};
COMPONENT(HeroPathSmallNodeGui)
OPERATION(HeroPathSmallNodeGui, press)

// A node that brings a better tier of all weapons of the hero.
class HeroPathWeaponNodeGui : public GUIElement {
 public:
  // Expects a place whose node is a weapon upgrade. Unlike the small node, it neither looks the
  // node up nor hides itself, so the row checks this before it calls.
  void show(Meta::PlayerLegend& hero, Meta::NodePlace place) {
    m_Hero = hero;
    m_Place = place;
    const bool isClaimed = hero.IsHeroPathNodeUnlocked(place), canBeClaimed = hero.CanUnlockHeroPathNode(place);
    m_Plate->setColor(colorOf(isClaimed, canBeClaimed));
    m_Glow->setActive(canBeClaimed);
    // The picture is the weapon that the hero uses now, so it doesn't depend on the place. Only
    // the name does.
    m_Gun->setMesh(hero.usedWeapon().skinName);
    m_Name->setText(nodeText(hero, place).name);
    m_Name->setAlpha(isClaimed || canBeClaimed ? 1 : 0.6f);
    m_Increase->setActive(!isClaimed);
  }
  void press() { m_EventAggregator->Publish(Events::OpenNode{m_Hero, m_Place}); }
  FIELDS(m_Glow, m_Plate, m_Gun, m_Name, m_Increase)

 private:
  Ref<Meta::PlayerLegend> m_Hero;
  Meta::NodePlace m_Place;
  Ref<Object> m_Glow, m_Increase;
  Ref<Image> m_Plate;
  Ref<MeshImage> m_Gun;
  Ref<Label> m_Name;
};
COMPONENT(HeroPathWeaponNodeGui)
OPERATION(HeroPathWeaponNodeGui, press)

class HeroPathRecordsRowGui : public GUIElement {
 public:
  void show(Meta::PlayerLegend& hero, int level, int row) {
    m_Level = level;
    m_Row = row;
    // The main node alone decides the colour of the way and of both side bars. Whether a side node
    // is claimed shows only on that node.
    const bool isClaimed = hero.IsHeroPathNodeUnlocked({level, row, 0});
    for (Ref<Image>* bar : {&m_Way, &m_LeftBar, &m_RightBar}) (*bar)->setColor(colorOf(isClaimed, false));
    m_LeftBar->object().setActive(hero.heroPathDefinition().GetNode(level, row, 1));
    m_RightBar->object().setActive(hero.heroPathDefinition().GetNode(level, row, 2));
    // This has to run before the weapon part below: show turns the main node on, and a weapon row
    // then turns it off again. In a row without a weapon, this call is what brings the main node
    // back.
    for (int i = 0; i < 3; i++) node(i).show(hero, {level, row, i});
    const HeroUpgradeNode* main = hero.heroPathDefinition().GetNode(level, row, 0);
    const bool isWeapon = main && main->as<HeroUpgradeWeapon>();
    m_Weapon->object().setActive(isWeapon);
    if (!isWeapon) return;
    node(0).object().setActive(false);
    m_Weapon->show(hero, {level, row, 0});
  }
  void ConnectEvents() override {
    hear<Events::HeroPathUpdatedEvent>([this](const Events::HeroPathUpdatedEvent& path) {
      // Every row hears the event, so the level and row are compared first, and only the row that
      // shows the node goes on. The index then picks from m_Nodes and has to be from 0 to 2.
      if (path.node.level == m_Level && path.node.row == m_Row) node(path.node.index).celebrate();
    });
  }
  FIELDS(m_Way, m_LeftBar, m_RightBar, m_Nodes, m_Weapon)

 private:
  HeroPathSmallNodeGui& node(int index) { return *m_Nodes[size_t(index)]; }
  int m_Level = 0, m_Row = 0;
  Ref<Image> m_Way, m_LeftBar, m_RightBar;
  std::vector<Ref<HeroPathSmallNodeGui>> m_Nodes;  // main, left, right
  Ref<HeroPathWeaponNodeGui> m_Weapon;             // shown instead of the main node if the level has a weapon tier
};
COMPONENT(HeroPathRecordsRowGui)

class HeroPathLevelRecordGui : public GUIElement {
 public:
  void show(Meta::PlayerLegend& hero, int level) {
    m_Hero = hero;
    m_Number = level;
    // For a hero at level 4, levels up to 4 are reached, 5 is next and 6 is neither. Only the next
    // level can be claimed and shows the cards, and its title is shifted by 36 beside them.
    const bool isReached = hero.level() >= level, isNext = hero.level() + 1 == level;
    const bool canBeClaimed = isNext && (hero.canLevelUp() || hero.canBeActivated());
    m_Way->setColor(colorOf(isReached, false));
    m_Plate->setColor(colorOf(isReached, canBeClaimed));
    m_Plate->get<Button>()->setInteractable(hero.isFound());
    m_Level->setText(NumberFormatting::Format(level));
    // Levels beyond the next one are dim. For a hero at level 4 this starts at 6, as 4 + 1 < 6.
    m_Level->get<Image>()->setColor(*paletteColor(hero.level() + 1 < level ? "dim" : "action"));
    m_Title->setText(translated("ID_HeroLevelX", level));
    m_Title->setAlpha(isReached || canBeClaimed ? 1 : 0.6f);
    m_Title->object().rect()->setAnchoredPosition({170, isNext ? 36.f : 0.f});
    m_Cards->object().setActive(isNext);
    m_Cards->setAmount(cardsInBar(hero));
    m_Counted->object().setActive(isNext);
    m_Counted->setText(hero.cardsProgressText());
    m_Tick->setActive(isReached);
    m_Ready->setActive(canBeClaimed);
  }
  // An owned hero gets the level-up window for this heading's own level, which need not be his
  // next one. The button can't be pressed for a hero who isn't found, so the last case is for one
  // who is found but can't be activated yet.
  void levelUp() {
    if (m_Hero->isOwned()) m_EventAggregator->Publish(Events::OpenLevelUp{m_Hero, m_Number});
    else if (m_Hero->canBeActivated()) m_EventAggregator->Publish(Events::ActivateHero{m_Hero});
    else m_EventAggregator->Publish(Events::OpenHowToActivate{m_Hero});
  }
  FIELDS(m_Way, m_Plate, m_Level, m_Title, m_Cards, m_Counted, m_Tick, m_Ready)

 private:
  Ref<Meta::PlayerLegend> m_Hero;
  int m_Number = 1;
  Ref<Image> m_Way, m_Plate;
  Ref<Label> m_Level, m_Title, m_Counted;
  Ref<Bar> m_Cards;
  Ref<Object> m_Tick, m_Ready;
};
COMPONENT(HeroPathLevelRecordGui)
OPERATION(HeroPathLevelRecordGui, levelUp)

// One perk, and how many of its nodes the hero has. A press scrolls the hero's path to the perk's next node.
class HeroPathPerkListRecordGui : public GUIElement {
 public:
  // The perk needs at least one node, as the icon and the level in the text come from the first
  // one.
  void show(const Meta::PlayerLegend& hero, const Meta::PerkOfPath& perk, std::function<void()> pressed) {
    m_Pressed = std::move(pressed);
    int owned = 0;
    // Each answer counts as 0 or 1, so the sum is the number of nodes that the hero has.
    for (const Meta::NodePlace& node : perk.nodes) owned += hero.IsHeroPathNodeUnlocked(node);
    const bool canBeClaimed =
        std::any_of(perk.nodes.begin(), perk.nodes.end(), [&](auto& node) { return hero.CanUnlockHeroPathNode(node); });
    const bool isLocked = owned == 0 && !canBeClaimed;
    m_Plate->setColor(colorOf(owned > 0, canBeClaimed));
    m_Icon->setSprite(nodeText(hero, perk.nodes.front()).icon);
    m_Better->object().setActive(perk.perk.empty());  // the passive ability
    for (auto& sign : {m_Icon, m_Better}) sign->setAlpha(isLocked ? 0.65f : 1);
    // With three nodes, one claimed gives "1 / 3". None claimed but one within reach gives "0 /
    // 3", and with none of either the text is the level of the first node.
    m_Count->setText(isLocked ? translated("ID_LevelX", perk.nodes.front().level)
                              : std::to_string(owned) + " / " + std::to_string(perk.nodes.size()));
  }
  void press() { m_Pressed(); }
  FIELDS(m_Plate, m_Icon, m_Better, m_Count)

 private:
  std::function<void()> m_Pressed;
  Ref<Image> m_Plate, m_Icon, m_Better;
  Ref<Label> m_Count;
};
COMPONENT(HeroPathPerkListRecordGui)
OPERATION(HeroPathPerkListRecordGui, press)

class HeroPathScreen : public GUIScreen {
 public:
  NEEDS(m_LegendsManager)
  void ShowFor(const Events::OpenHeroPath& wanted) {
    // The hero and the flag have to be set before the screen is shown, because Initialize reads
    // both.
    m_Hero = wanted.hero;
    m_IsNew = true;
    ShowScreen();
  }

  void Initialize() override {
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    m_Name->setText(m_Hero->name());
    m_Frenzy->Initialize(*m_Hero);
    // Initialize runs again on refreshes. Without this, each one would add the whole path to the
    // list once more.
    m_Lines.clear();
    const auto& levels = m_Hero->heroPathDefinition().levels;
    // Levels count from 1, rows from 0. If level 1 has two rows and level 2 has one, the lines are
    // {2, 0}, {2, HEAD}, {1, 1}, {1, 0}, {1, HEAD}. Read from the bottom up, each heading thus
    // comes before its rows, and the path climbs.
    for (int level = int(levels.size()); level > 0; level--) {
      for (int row = int(levels[size_t(level) - 1].size()); row > 0; row--) m_Lines.push_back({level, row - 1});
      m_Lines.push_back({level, HEAD});
    }
    // The first function fills a line, the second tells which template it uses and how high that
    // is. Both look the index up in m_Lines, so the lines have to be complete before this call.
    m_Path->show(
        int(m_Lines.size()), [this](int i, Object& line) { fill(m_Lines[size_t(i)], line); },
        [this](int i) {
          return m_Lines[size_t(i)].row == HEAD ? RowList::Kind{m_Head, m_Head->rect()->size().y}
                                                : RowList::Kind{m_Row, m_Row->rect()->size().y};
        });
    showPerks();
    // The flag is cleared as it is read, so a refresh after a claimed node doesn't start the climb
    // again.
    if (std::exchange(m_IsNew, false)) climb();
  }
  void ConnectEvents() override { refreshOn<Events::HeroPathUpdatedEvent, Events::HeroDataChanged>(); }
  void OnBack() override { m_EventAggregator->Publish(Events::OpenHeroDetails{m_Hero}); }
  FIELDS(m_Name, m_Frenzy, m_Path, m_Row, m_Head, m_Whose, m_Perks)

 private:
  // Rows count from 0, so -1 can't be mistaken for one.
  static constexpr int HEAD = -1;
  struct Line {
    int level, row;
    bool operator==(const Line&) const = default;
  };
  // Scrolls from the first level up to the hero's next node, so that the player sees how far he has come.
  void climb() {
    constexpr float DELAY = 0.2f;  // seconds
    // The last line is the heading of level 1. The jump has to come before the roll, which would
    // otherwise start from wherever the list stood.
    m_Path->scrollTo(int(m_Lines.size()) - 1);
    m_Path->rollTo(nextLine(), DELAY);
  }
  void showPerks() {
    const std::vector<Meta::PerkOfPath> perks = m_Hero->perks();
    m_Whose->setText(translated("ID_PerkListX", m_Hero->name()));
    m_Perks->show(int(perks.size()), [&](int i, Object& object) {
      const Meta::PerkOfPath& perk = perks[size_t(i)];
      // The perk is captured as a copy, because the press comes long after the local list of perks
      // is gone.
      object.get<HeroPathPerkListRecordGui>()->show(*m_Hero, perk, [this, perk] { choose(perk); });
    });
  }
  // Scrolls to the perk's next node, or to the last one if the hero has all of them. Also opens the node's dialog,
  // unless the hero has some of the perk's nodes, and can't get the next one yet.
  void choose(const Meta::PerkOfPath& perk) {
    auto isOwned = [this](const Meta::NodePlace& node) { return m_Hero->IsHeroPathNodeUnlocked(node); };
    auto next = std::find_if_not(perk.nodes.begin(), perk.nodes.end(), isOwned);
    // As back() needs an element, a perk without nodes must not get here.
    const Meta::NodePlace node = next == perk.nodes.end() ? perk.nodes.back() : *next;
    for (int i = 0; i < int(m_Lines.size()); i++)
      if (m_Lines[size_t(i)].level == node.level && m_Lines[size_t(i)].row == node.row) m_Path->rollTo(i);
    // The hero has some of the perk's nodes, but not all.
    const bool isStarted = next != perk.nodes.begin() && next != perk.nodes.end();
    // Take a perk with nodes A, B and C. With none claimed, the dialog opens for A even if it is
    // out of reach, and with all claimed it opens for C. With only A claimed, it opens for B only
    // if the hero can have B now.
    if (m_Hero->CanUnlockHeroPathNode(node) || !isStarted) m_EventAggregator->Publish(Events::OpenNode{m_Hero, node});
  }

  void fill(Line line, Object& object) {
    if (line.row == HEAD) object.get<HeroPathLevelRecordGui>()->show(*m_Hero, line.level);
    else object.get<HeroPathRecordsRowGui>()->show(*m_Hero, line.level, line.row);
  }
  // The line of the hero's next node, or of the level that he has to reach before it.
  int nextLine() const {
    const auto node = m_Hero->nextHeroPathNode();
    const Line next = node ? Line{node->level, node->row} : Line{m_Hero->level() + 1, HEAD};
    const auto found = std::ranges::find(m_Lines, next);
    return found == m_Lines.end() ? 0 : int(found - m_Lines.begin());
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerLegend> m_Hero;
  // Starts as true, so the first showing also climbs when no event has named a hero and the
  // selected one is used.
  bool m_IsNew = true;
  std::vector<Line> m_Lines;  // the highest level first
  Ref<Frenzy::HeroFrenzyBadgeHeadGui> m_Frenzy;
  Ref<Label> m_Name, m_Whose;
  Ref<RowList> m_Path;
  Ref<Object> m_Row, m_Head;
  Ref<Tiles> m_Perks;
};
COMPONENT(HeroPathScreen)
OPENED_BY(HeroPathScreen, Events::OpenHeroPath)

}  // namespace QV::Gui
