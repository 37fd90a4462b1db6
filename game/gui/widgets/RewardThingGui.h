#pragma once
#include "game/gui/widgets/HeroBustGui.h"
#include "game/gui/widgets/RewardGui.h"

namespace QV::Gui {

// A reward that stands free in its own light, without a card around it, as things in the shop do. A hero's head and a
// weapon's ends stand out of the rectangle. To add it, write in a .template file: `Thing reward-thing 290x240`
class RewardThingGui : public GUIElement {
 public:
  NEEDS(m_LegendsManager)
  bool show(const Server::RewardDataRaw& reward);  // false: this reward can't be shown as a thing
  void setMesh(const std::string& mesh);           // in place of what the reward looks like
  void showWhole();                                // shows a hero from head to feet instead of his bust
  const RewardLook& look() const { return m_Look; }
  bool hasMore() const;  // whether press() opens details
  void press();          // called by a button in the template: `+ Button clicked=Thing.press`
  void ConnectEvents() override;
  FIELDS(m_HasCards, m_Light, m_Bust, m_Model, m_Gun, m_Flat)

 private:
  void showOnly(const Component& part);

  Ref<Meta::LegendsManager> m_LegendsManager;
  Server::RewardDataRaw m_Reward;
  RewardLook m_Look;
  bool m_HasCards = false;  // a hero's cards are shown as a card, not as his bust
  Ref<Image> m_Light;
  Ref<HeroBustGui> m_Bust;
  Ref<MeshImage> m_Model, m_Gun;
  Ref<RewardGui> m_Flat;  // for what has no model, such as a booster's card
};

// A RewardThingGui with the reward's name or amount below it. In a template, `Prize shop-reward` adds one that is named
// Prize.
//
// With `+ Button clicked=Thing.press` at the end of that line, a press opens the reward's details. show() disables the
// Button for rewards without details, so that a press goes to the button around it, such as that of an offer.
class ShopRewardGui : public GUIElement {
 public:
  void show(const Server::RewardDataRaw& reward);
  FIELDS(m_Title, m_Thing, m_Amount)

 private:
  OptionalRef<Label> m_Title;  // the reward's kind; only where there is room for it
  Ref<RewardThingGui> m_Thing;
  Ref<Label> m_Amount;
};

}  // namespace QV::Gui
