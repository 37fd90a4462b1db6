#pragma once
// A lesson leads the player to something that he does himself, through real windows. It says what is to be pressed
// wherever he may be on the way there:
//
//   Way way() const override {
//     return {{buttonAt("MainScreen/Crates/Whole/Crate"), translated("ID_TutorialFirstCrateMsg1"), Leading::Hand},
//             {at("CrateUnlockingDialog/First"), translated("ID_TutorialFirstCrateMsg2"), Leading::Hand}};
//   }
//
// The last of these signposts that can be seen, and isn't below a dialog, is shown. So a player who goes back, meets
// another dialog or starts the game anew is led on from where he is. After some presses in vain, he may press anything.

#include <set>

#include "game/flow/player/PlayerManager.h"
#include "game/gui/lessons/HighlightElementsOverlay.h"

namespace QV::Meta {
class PlayerLegend;
}

namespace QV::Gui {

class MenuTutorialBase : public GUIElement {
 public:
  NEEDS(m_PlayerManager)
  virtual Meta::TutorialId tutorialId() const = 0;
  virtual Meta::PlayerLegend* hero() const { return nullptr; }  // whom the lesson is about, if it is about one hero
  bool isFree() const { return m_IsFree; }                      // the player may do something else just now
  void ConnectEvents() override;
  void DisconnectEvents() override;
  void onFrame() override;

 protected:
  using Elements = HighlightElementsOverlay::Elements;
  struct Signpost {
    Elements elements;  // none: they aren't on the screen now
    std::string text;
    Leading how = Leading::Frame;
    std::string report;  // sent to analytics when the signpost is first shown
    Elements lit = {};   // shown as bright as the elements, but without a frame
  };
  using Way = std::vector<Signpost>;  // the last signpost is nearest to the goal

  virtual bool isLearned() const = 0;  // whether the player has learned it, with or without this lesson
  virtual Way way() const = 0;         // the lesson ends when it is learned and way() is empty

  // The object at this path, if it is shown. If a screen is named, that screen must be shown, too.
  Elements at(std::string_view path, std::string_view screen = "") const;
  // The object at this path or, if it has no button, the nearest one around it that has.
  Elements buttonAt(std::string_view path) const;
  Elements childOf(std::string_view path, int index) const;

  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<HighlightElementsOverlay> m_HighlightElementsOverlay;

 private:
  void Complete();
  void show(const Signpost& next);
  void onPressed();
  bool isOnTop(const Object& element) const;
  bool isReady(const Signpost& next) const;
  void getLost(bool isAlmostThere);

  bool m_IsCompleted = false, m_IsFree = false;
  double m_PressedAt = 0;
  int m_Presses = 0;  // since the guide said something new
  std::string m_Said;
  float m_LostFor = 0;  // seconds without anything to show
  std::set<std::string> m_Reported;
};

}  // namespace QV::Gui
