/*
 * Leads the player into the merging part of the gear window, then to a first piece, to pieces that
 * go with it, and to the Merge button. The way is built anew from what the window shows at each
 * call, so it follows the player's choices without keeping track of them.
 */
#include "game/gear/GearEvents.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gui/lessons/MenuTutorialBase.h"

namespace QV::Gui {

// Teaches the player to merge three pieces of gear into a better one. The list shows which pieces fit.
class MenuGearMergingTutorial : public MenuTutorialBase {
 public:
  NEEDS(m_WeaponAttachmentsManager)
  Meta::TutorialId tutorialId() const override { return Meta::TutorialId::GearMerging; }
  void ConnectEvents() override {
    MenuTutorialBase::ConnectEvents();
    hear<Events::WeaponAttachmentsMerged>([this](auto&) { m_GearMerged = true; });
  }

 protected:
  // The flag is needed because other pieces may still be mergeable after the first merge. With
  // nothing to merge, the lesson counts as learned, too.
  bool isLearned() const override { return m_GearMerged || !m_WeaponAttachmentsManager->CanMergeAnything(); }
  Way way() const override {
    if (isLearned()) return {};
    Way way{{at("MainScreen/Gear"), translated("ID_TutorialGearMergingMsg1")},
            {at("WeaponsDialog/TabButtons/Gear"), translated("ID_TutorialGearMergingMsg1")},
            {at("WeaponsDialog/ToMerging"), translated("ID_TutorialGearMergingMsg2")}};
    // The list of pieces is also there outside merging, so its pieces are left alone until the
    // merging part is open.
    if (at("WeaponsDialog/Merging").empty()) return way;
    const Elements pieces = cells();
    const bool isStarted = std::ranges::any_of(pieces, [](auto* piece) { return has(*piece, "Used"); });
    // The first piece in the list will do, as mergeable ones come first.
    if (!isStarted && !pieces.empty()) way.push_back({{pieces.front()}, translated("ID_TutorialGearMergingMsg3")});
    if (isStarted) way.push_back({fitting(pieces), translated("ID_TutorialGearMergingMsg4")});
    const Elements merge = at("WeaponsDialog/Merging/Merge");
    // Only suggested, so that the player may still change the chosen pieces.
    if (!merge.empty() && merge.front()->get<Button>()->isUsable())
      way.push_back({merge, translated("ID_TutorialGearMergingMsg5"), Leading::Suggest});
    return way;
  }

 private:
  static bool has(const Object& piece, const char* mark) { return piece.find(mark, Search::ActiveOnly); }
  Elements cells() const {  // the pieces in the list; those that can be merged come first
    Elements all;
    for (const Object* list : at("WeaponsDialog/Pieces"))
      for (const Button* piece : list->all<Button>(Search::ActiveOnly)) all.push_back(&piece->object());
    return all;
  }
  // With one piece used, two more make up the three. Of five pieces with the first used and the
  // second locked, this returns the third and the fourth.
  static Elements fitting(const Elements& pieces) {
    constexpr size_t MOST = 2;
    Elements fitting;
    for (Object* piece : pieces)
      if (fitting.size() < MOST && !has(*piece, "Used") && !has(*piece, "Locked")) fitting.push_back(piece);
    return fitting;
  }

  Ref<Meta::WeaponAttachmentsManager> m_WeaponAttachmentsManager;
  bool m_GearMerged = false;
};
COMPONENT(MenuGearMergingTutorial)

}  // namespace QV::Gui
