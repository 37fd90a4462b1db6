#pragma once
#include "game/flow/events/ShopEvents.h"
#include "game/gui/widgets/ShopTagGui.h"

namespace QV::Gui {

// A part of the shop's screen. A feature that sells something there has a class and a template for it, and a line in
// ShopScreen.template:
//
//   Bank shop-piggy
//
//   class ShopPiggyGui : public ShopSectionGui {
//     ShopSection section() const override { return ShopSection::PiggyBank; }
//     bool isThere() const override { return m_PiggyBank->CanShowPiggyBank(); }
class ShopSectionGui : public GUIElement {
 public:
  virtual ShopSection section() const = 0;
  virtual bool isThere() const = 0;                      // asked four times a second, as hidden sections hear no events
  virtual ShopTag tag() const { return ShopTag::None; }  // something in it is free or reduced: its tab says so
  virtual bool hasNews() const { return false; }         // that the player hasn't seen
  virtual int secondsOnSale() const { return 0; }        // seconds until the section's sale ends; 0: no sale
  virtual void SetShown() {}  // the section came into view, for the first time since the shop opened
  // The section's cards, each with a unique name. ShopScreen uses the names to scroll back to the same card after other
  // cards have been added or removed.
  virtual std::vector<std::pair<std::string, const Rect*>> cards() const { return {{"", object().rect()}}; }
};

}  // namespace QV::Gui
