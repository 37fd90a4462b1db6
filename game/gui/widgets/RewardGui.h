#pragma once
#include "framework/gui/WindowKit.h"
#include "game/gui/widgets/RewardLook.h"

namespace engine {
class MeshImage;
}

namespace QV::Gui {

// A picture of a reward, as large as its rectangle. A window's template adds it by the line `Next reward 80x80`: an
// object named Next, made from reward.template, 80 units wide and high.
class RewardGui : public GUIElement {
 public:
  NEEDS(m_LegendsManager)  // without it, only a RewardLook can be shown
  void show(const Server::RewardDataRaw& reward);
  void show(const RewardLook& look);
  const std::optional<RewardLook>& look() const { return m_Look; }  // what is shown; may be none
  void Initialize() override;
  void onResized() override;
  FIELDS(m_Core, m_Light, m_Grounds, m_CardFace, m_IconFace, m_Model, m_Picture, m_Word, m_Sign, m_Fan, m_Owned,
         m_Frame, m_Marks, m_Detail)

 private:
  OptionalRef<Meta::LegendsManager> m_LegendsManager;
  std::optional<RewardLook> m_Look;
  float m_Detail = 1;  // how finely models are drawn; 2 if an object around this one is scaled to double size
  Ref<Group> m_Core;
  Ref<Image> m_Light, m_Picture, m_Sign;
  std::vector<Ref<Image>> m_Grounds, m_Marks;  // marks: of a card's rarity, for whoever doesn't see its colour
  // One of these shows the reward's mesh: m_CardFace on a card, m_IconFace in a profile picture, m_Model elsewhere.
  Ref<MeshImage> m_CardFace, m_IconFace, m_Model;
  Ref<Label> m_Word;
  Ref<Object> m_Frame;         // around a player's special picture
  Ref<Object> m_Fan, m_Owned;  // m_Fan: cards behind the main one, if the reward is for any hero of a rarity
};

}  // namespace QV::Gui
