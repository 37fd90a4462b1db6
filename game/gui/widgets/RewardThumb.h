#pragma once
#include "engine/world/MeshImage.h"
#include "framework/gui/GUIElement.h"
#include "framework/tables/TablesModule.h"
#include "game/requests/Rewards.h"

namespace engine {
class Image;
class MeshImage;
}  // namespace engine
namespace QV::Gui {

// A small picture of a reward: `Next reward-thumb 80x80`
class RewardThumb : public Corvane::Core::GUIElement {
 public:
  void Construct(Corvane::Core::TablesModule& tables) { m_Tables = tables; }
  void show(const Server::RewardDataRaw& reward);
  FIELDS(m_Model, m_Picture)

 private:
  engine::Ref<Corvane::Core::TablesModule> m_Tables;
  engine::Ref<engine::MeshImage> m_Model;
  engine::Ref<engine::Image> m_Picture;
};

}  // namespace QV::Gui
