#pragma once
// Parts that show many rewards where there is room for only a few.

#include "game/gui/widgets/RewardBoxGui.h"

namespace QV::Gui {

// Rewards that pass by without end, if they are too many to stand side by side. To add it, write in a .template file:
// `Prizes reward-ticker 900x290`
class ScrollingRewardsGui : public GUIElement {
 public:
  void show(std::vector<Server::RewardDataRaw> rewards);
  bool isMoving() const { return m_Round > 0; }
  void onFrame() override;
  FIELDS(m_Speed, m_Boxes)

 private:
  void arrange();

  std::vector<Server::RewardDataRaw> m_Rewards;
  bool m_IsNew = false;
  float m_Speed = 60;  // units a second
  float m_Round = 0;   // the distance after which all looks the same again
  Ref<Tiles> m_Boxes;
};

// Examples of what the player would get, four at a time, page by page. To add it, write in a .template file:
// `Examples reward-pages`
class ExampleRewardsPartGui : public GUIElement {
 public:
  void show(std::vector<Server::RewardDataRaw> rewards, const std::string& title, const std::string& subtitle = "");
  void onEnabled() override;
  void onDisabled() override;
  FIELDS(m_Title, m_Subtitle, m_Page, m_Boxes)

 private:
  static constexpr size_t AT_ONCE = 4;
  void showPage(size_t first);

  std::vector<Server::RewardDataRaw> m_Rewards;
  size_t m_First = 0;
  Sequence m_Turning;
  Ref<Label> m_Title, m_Subtitle;
  Ref<Group> m_Page;
  Ref<Tiles> m_Boxes;
};

}  // namespace QV::Gui
