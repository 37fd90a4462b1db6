#pragma once
// A lesson leads the player to something that he does himself, through real windows. It says what is to be pressed
// wherever he may be on the way there:
//
//   Way way() const override {
//     return {{buttonAt("MainScreen/Crates/Whole/Crate"), translated("ID_TutorialFirstCrateMsg1"), Leading::Hand},
//             {at("CrateUnlockingDialog/First"), translated("ID_TutorialFirstCrateMsg2"), Leading::Hand}};
//   }
//
// The last of these that lies on top is shown. So whoever goes back, meets another dialog or starts the game anew is
// led on from where he is. Whoever presses something in vain, again and again, is let go.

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
  virtual Meta::PlayerLegend* hero() const { return nullptr; }  // whom it is about; none: anybody
  bool isFree() const { return m_IsFree; }                      // he may do something else just now
  void ConnectEvents() override;
  void DisconnectEvents() override;
  void onFrame() override;

 protected:
  using Elements = HighlightElementsOverlay::Elements;
  struct Signpost {
    Elements elements;  // none: it isn't there
    std::string text;
    Leading how = Leading::Frame;
    std::string report;  // to analytics, when it is first shown
  };
  using Way = std::vector<Signpost>;  // towards the goal

  virtual bool isLearned() const = 0;  // a fact, however it came about
  virtual Way way() const = 0;         // also afterwards, until nothing is left to say

  Elements at(std::string_view path, std::string_view screen = "") const;  // what is there; only on that screen
  Elements buttonAt(std::string_view path) const;                          // whatever can be pressed around it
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
